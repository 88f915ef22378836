import { logger } from '../../logger/common/logger';

/** How a reporting client writes into the program's log. A line that can't be written must not fail a report. */
export function createBugsnagLogger(tag: '[BUGSNAG][MAIN]' | '[BUGSNAG][RENDERER]') {
  const write =
    (level: 'verbose' | 'info' | 'warn' | 'error') =>
    (...values: unknown[]) => {
      try {
        logger.log[level](tag, ...values);
      } catch {}
    };
  return { debug: write('verbose'), info: write('info'), warn: write('warn'), error: write('error') };
}
