import type { LogEvent } from '@reflorium/reference-library/host';

/** What a worker thread answers to the question with that id. */
export type ThreadAnswer = { messageId: string } & ({ data: unknown } | { error: unknown });

/** What it tells without being asked: an event of the library, or an error that must not stop its work. */
export type ThreadNotice = { event: LogEvent } | { failure: unknown };
