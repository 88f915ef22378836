import type { AuthorName } from '@reflorium/shared';

export interface NameOptions {
  /** Bare names are read family name first; true unless given. */
  familyNameFirst?: boolean;
  /** The text is the name of an organisation. */
  collective?: boolean;
}

export interface NameListOptions extends NameOptions {
  /** Text that separates the names; "," unless given. */
  delimiter?: string;
  /** With the delimiter ",": it separates family and given names too. */
  commasWithinNames?: boolean;
  /** Guess the delimiter and the form of each name. */
  auto?: boolean;
}

const waiting = (): never => {
  throw new Error('Written next');
};

/** Reads one name into a cleaned record; a list of texts gives a list. */
export const parseAuthor: {
  (text: string, options?: NameOptions): AuthorName;
  (texts: readonly string[], options?: NameOptions): AuthorName[];
} = waiting;
export const parseAuthorList: (text: string, options?: NameListOptions) => AuthorName[] = waiting;
export const isCollectiveName: (text: string) => boolean = waiting;
export const isTainted: (text: unknown) => boolean = waiting;
export const isConcatenatedAuthor: (text: string) => { flag: boolean; parts: string[] } = waiting;
