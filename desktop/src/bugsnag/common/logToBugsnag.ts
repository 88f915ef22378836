import { formatError } from '../../errors/common/formatError';
import { logger } from '../../logger/common/logger';

/** How this process hands a failure to crash reporting. Until a client is started, failures are only logged. */
export const crashReporter = {
  async report(error: unknown): Promise<void> {
    logger.log.error(formatError(error));
  },
};

/** Reports a failure that the program survived. Never fails, and need not be awaited. */
export async function logToBugsnag(error: unknown): Promise<void> {
  try {
    await crashReporter.report(error);
  } catch {
    // A report that can't be made must not become a failure of its own.
  }
}
