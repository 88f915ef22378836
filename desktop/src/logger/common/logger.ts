export const logLevels = ['error', 'warn', 'info', 'verbose'] as const;
export type LogLevel = (typeof logLevels)[number];

/** Writes one line. Values are joined with blanks. */
export type LeveledLogger = Record<LogLevel, (...values: unknown[]) => void>;

const ignore = () => {};

/**
 * The process's logger. Its entry puts the leveled logger in: the file logger in the back end, the bridge's in a page.
 * Hold this record, never its member, which may be replaced during the run.
 */
export const logger: { log: LeveledLogger } = {
  log: { error: ignore, warn: ignore, info: ignore, verbose: ignore },
};
