import { type AuthorFieldName, fieldNames } from '../reference/fieldNames';
import { getNames } from '../reference/readFields';
import type { AuthorName, Pub } from '../reference/types';
import { matchHighlight } from '../search/gridHighlight';
import { generateAuthorIndex } from '../search/searchKeys';
import { escapeCharacters } from '../text/htmlElements';
import { isOthers, type NameForm, nameText } from './nameForms';

/** The field whose names a reference is shown by: the first that has any, else the authors; or all that have any. */
export function getAuthorType(pub: Pub, mode?: 'single'): AuthorFieldName;
export function getAuthorType(pub: Pub, mode: 'multiple'): AuthorFieldName[];
export function getAuthorType(pub: Pub, mode?: string): AuthorFieldName | AuthorFieldName[] {
  const fields = fieldNames.author.filter((field) => getNames(pub, field).length > 0);
  return mode === 'multiple' ? fields : (fields[0] ?? 'author');
}

export interface AuthorStringOptions {
  /** Form of each name; one that is not known writes no persons. */
  output?: NameForm | (string & {});
  /** Between the names of a list. */
  delim?: string;
  /** Before each name. "{_id}" in it becomes the name's id, "{author}" an attribute with the name and its search key. */
  prefix?: string;
  suffix?: string;
  /** When it is set, each name of a list stands between the two wraps, with the delimiter inside. */
  prefixWrap?: string;
  suffixWrap?: string;
  /** Writes the first of more than two names and "et al." */
  etAl?: boolean;
  includeItalics?: boolean;
  /** What stands for unnamed others. */
  othersString?: string;
}

export const defaultNameOptions = {
  output: 'display',
  delim: ',',
  prefix: '',
  suffix: '',
  prefixWrap: '',
  suffixWrap: '',
  etAl: false,
  includeItalics: true,
  othersString: 'et al.',
} satisfies AuthorStringOptions;

function writeName(name: AuthorName, options: AuthorStringOptions, highlight?: RegExp): string {
  const { output, othersString = '', prefix = '', suffix = '' } = options;
  const text = nameText(name, output, othersString);
  const marked = highlight ? matchHighlight(text, highlight) : text;
  const isPlainEtAl = isOthers(name) && othersString === 'et al.' && /span/i.test(prefix);
  const framed = isPlainEtAl ? ` <i>${marked}</i>` : fillAuthor(prefix, text, name) + marked + suffix;
  return framed.replaceAll('{_id}', () => name._id ?? '');
}

const fillAuthor = (prefix: string, text: string, name: AuthorName) =>
  prefix.replace('{author}', () => `"${escapeCharacters(text, '"')}:${generateAuthorIndex(name).id}"`);

/**
 * A name or a list of names as text, with what the pattern finds in them marked. Options that are given count alone:
 * the defaults are not filled in.
 */
export function authorToString(
  names: AuthorName | readonly AuthorName[],
  options: AuthorStringOptions = defaultNameOptions,
  highlight?: RegExp,
): string {
  if (!Array.isArray(names)) return writeName(names as AuthorName, options, highlight);
  const list = names as readonly AuthorName[];
  const { etAl, includeItalics, prefixWrap, suffixWrap = '', delim, output, othersString = '' } = options;
  const texts = list.map((name) => writeName(name, options, highlight));
  if (etAl) {
    const isShort = list.length < 2 || (list.length === 2 && !isOthers(list[1]!));
    if (isShort) return texts.join(' and ');
    return texts[0] + (includeItalics ? ' <i>et al.</i>' : ' et al.');
  }
  if (!prefixWrap) return texts.join(delim);
  const prefixes = list.map((name) => fillAuthor(prefixWrap, nameText(name, output, othersString), name));
  const wrapped = texts.map((text, place) => prefixes[place] + text);
  return wrapped.join(`${delim ?? ''}${suffixWrap} `) + suffixWrap;
}
