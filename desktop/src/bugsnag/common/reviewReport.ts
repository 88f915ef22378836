import { ErrorWithCause } from '../../errors/common/ErrorWithCause';
import { deserializeError, isSerializedError } from './deserializeError';
import { ErrorWithExtra } from './errorsWithExtra';

export interface ReportedError {
  errorClass: string;
  errorMessage: string;
  stacktrace: readonly { file?: string }[];
}

/** A crash report, as far as the program looks into it. */
export interface Report {
  error: unknown;
  /** The error and its causes. */
  errors: readonly ReportedError[];
  groupingHash?: string;
  /** Further records by name, each of which the reporting service shows on a tab of its own. */
  tabs: Readonly<Record<string, Readonly<Record<string, unknown>>>>;
}

/** The computer is offline, and nothing is wrong with the program. */
const networkFailures: ReadonlySet<string> = new Set([
  'net::ERR_INTERNET_DISCONNECTED',
  'net::ERR_PROXY_CONNECTION_FAILED',
  'net::ERR_CONNECTION_RESET',
  'net::ERR_CONNECTION_CLOSED',
  'net::ERR_NAME_NOT_RESOLVED',
  'net::ERR_CONNECTION_TIMED_OUT',
]);

export const isNetworkFailure = ({ errors }: Pick<Report, 'errors'>): boolean =>
  networkFailures.has(errors[0]?.errorMessage ?? '');

/** The same file has the same name in the reports of all computers. */
export const formatStackframeFile = (file: string): string =>
  file
    .replaceAll('\\', '/')
    .replace(/^.*\/dist\//s, 'dist/')
    .replace(/^.*\/electron\.asar\//s, 'electron/');

function collectExtras(error: unknown): Report['tabs'] {
  if (!(error instanceof ErrorWithCause)) return {};
  const tabs = error
    .getAllErrors()
    .map((one, place) => (one instanceof ErrorWithExtra ? [`Error ${place + 1} extra`, one.extra] : []));
  return Object.fromEntries(tabs.filter(({ length }) => length > 0));
}

/** What becomes of a report before it is sent, and whether it is sent at all. */
export function reviewReport(report: Report, isInstalled: boolean): { report: Report; send: boolean } {
  const error = isSerializedError(report.error) ? deserializeError(report.error) : report.error;
  const [first] = report.errors;
  return {
    send: !isNetworkFailure(report),
    report: {
      error,
      errors: isInstalled
        ? report.errors.map((one) => ({
            ...one,
            stacktrace: one.stacktrace.map((frame) => ({
              ...frame,
              file: frame.file && formatStackframeFile(frame.file),
            })),
          }))
        : report.errors,
      // Reports of the same fault in Word's template belong together.
      groupingHash: first?.errorClass === 'VBAError' ? `VBAError ${first.errorMessage}` : report.groupingHash,
      tabs: { ...report.tabs, ...collectExtras(error) },
    },
  };
}
