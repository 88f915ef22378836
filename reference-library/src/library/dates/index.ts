import type { PubDate } from '@reflorium/shared';

export interface DateFormat {
  dashed?: boolean;
  /** Writes a free-form date in braces. */
  escape?: boolean;
}

export interface CslDate {
  'date-parts'?: string[][];
  season?: number | string;
  literal?: string;
}

const waiting = (): never => {
  throw new Error('Written next');
};

export const parseDate: (text: string) => PubDate = waiting;
export const parseLiteral: (text: string) => PubDate = waiting;
export const fixTwoDigitYear: (year: string) => string = waiting;
/** Gathers the record's members year, month, day and season, each with the prefix, into one date. */
export const extractDate: (record: object, prefix: string, target: string) => void = waiting;
/** Cleans a date record in place and returns it; a text is parsed. */
export const autoClean: (date: PubDate | string | number) => PubDate = waiting;
const writeDate: (date: PubDate | number | null | undefined, options?: DateFormat) => string = waiting;
/** The date text as the `sha1` of a reference holds it. */
export const toHashText: (date: PubDate | null | undefined) => string = waiting;
export const toCSL: (date: PubDate) => CslDate = waiting;
export const format: (date: unknown, pattern: string) => string = waiting;
export const fromNow: (time: Date | number | string, reference: Date | number | string) => string = waiting;
export const yearString: (date: PubDate) => string = waiting;
export const hasValue: (date: unknown) => boolean = waiting;
export const isTimestamp: (date: unknown) => boolean = waiting;

export { writeDate as toString };
