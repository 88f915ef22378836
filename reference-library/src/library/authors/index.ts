import type { AuthorName } from '@reflorium/shared';

export interface NameFormat {
  /** Form of each name. */
  output?: 'display' | 'serialize' | 'forDiff' | 'full' | 'last' | 'firstlast' | (string & {});
  delim?: string;
  prefix?: string;
  suffix?: string;
  prefixWrap?: string;
  suffixWrap?: string;
  etAl?: boolean;
  includeItalics?: boolean;
  othersString?: string;
}

export interface CslName {
  family?: string;
  given?: string;
  suffix?: string;
}

const waiting = (): never => {
  throw new Error('Written next');
};

export const getRegExp: (pattern: string, flags?: string) => RegExp = waiting;
export const getFields: () => { name: keyof AuthorName }[] = waiting;
/** Brings a name into its normal form, in place. */
export const autoClean: (name: AuthorName) => void = waiting;
export const loadInitials: (name: AuthorName) => void = waiting;
export const cleanInitials: (name: AuthorName) => void = waiting;
export const loadFormatted: (name: AuthorName) => void = waiting;
export const isInitials: (text: string) => boolean = waiting;
export const isEtAl: (text?: string) => boolean = waiting;
export const wordToLowerCase: (text: string) => string = waiting;
export const hasValue: (names: unknown) => boolean = waiting;
const writeNames: (
  names: AuthorName | readonly AuthorName[] | null | undefined,
  options?: NameFormat,
) => string = waiting;
export const toBibtex: (name: AuthorName) => string = waiting;
export const toRis: (name: AuthorName) => string = waiting;
export const toCSL: (name: AuthorName) => CslName | null = waiting;

export { writeNames as toString };
