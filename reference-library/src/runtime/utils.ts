import { languages, lazy, stopWords } from '@reflorium/shared';
import { host } from '../host';
import * as identifiers from './identifiers';
import * as notices from './notices';
import * as objects from './objects';
import * as pages from './pages';
import * as text from './text';

/** A table as a record without anything inherited, for callers that look things up in it directly. */
const record = <T>(entries: Iterable<readonly [string, T]>): Readonly<Record<string, T>> =>
  Object.freeze(Object.assign(Object.create(null), Object.fromEntries(entries)));

const tables = {
  languages: lazy(() => record(languages())),
  diacriticsMap: lazy(() => record(identifiers.diacriticsMap())),
  stopwords: lazy(() => record(Array.from(stopWords(), (word) => [word, 1] as const))),
};

/** The general tools of the library as one object, with the tables that its callers read. */
export const utils = {
  ...objects,
  ...text,
  ...identifiers,
  ...notices,
  ...pages,
  apply: objects.extend,
  applyIf: objects.extendIf,
  /** A host may put its own decoder in place of this one; then the whole library decodes with it. */
  get convertHtmlEntitiesToUnicode() {
    return text.convertHtmlEntitiesToUnicode;
  },
  set convertHtmlEntitiesToUnicode(decode: (text: string) => string) {
    host.decodeEntities = decode;
  },
  get languages() {
    return tables.languages();
  },
  get diacriticsMap() {
    return tables.diacriticsMap();
  },
  get stopwords() {
    return tables.stopwords();
  },
};
