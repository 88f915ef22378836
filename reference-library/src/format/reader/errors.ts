import { host } from '../../host';

export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

/** Logs what went wrong with one record of a file. The others are read all the same. */
export const logRecordError = (format: string, error: unknown): void =>
  host.log?.({
    type: 'exception',
    subtype: 'Parsing',
    msg: `Caught error when parsing ${format}: ${messageOf(error)}`,
  });
