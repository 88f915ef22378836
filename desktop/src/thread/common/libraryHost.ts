import type { LibraryHost, LogEvent } from '@reflorium/reference-library/host';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { type LogLevel, logger } from '../../logger/common/logger';

const levels: Record<LogEvent['type'], LogLevel> = {
  exception: 'error',
  error: 'error',
  performance: 'verbose',
  event: 'info',
};

/** What the shared library tells in every process: its events go into the log, errors of its listeners are reported. */
export const libraryHost = {
  // The rest of an event may be pages and references of the user.
  log({ type, subtype, msg, url }) {
    // What the user looks for stands in an address behind its "?".
    const address = String(url ?? '').replace(/\?.*$/s, '?HIDDEN');
    logger.log[levels[type]](['[LIBRARY]', `${type}:`, subtype, '-', msg, address].join(' ').trim());
  },
  reportError(error) {
    void logToBugsnag(error);
  },
} satisfies Partial<LibraryHost>;
