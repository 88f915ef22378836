import type { ReportedError } from './reviewReport';

/** A crash report of a page, on its way to the back end. */
export interface PageReport {
  /** The error as data. */
  error: unknown;
  errors: readonly ReportedError[];
  /** Nothing in the page's own code has caught the error. */
  unhandled: boolean;
  tabs: Readonly<Record<string, Readonly<Record<string, unknown>>>>;
  /** What went on in the page before. */
  breadcrumbs: readonly unknown[];
}
