import type { AuthorName } from '@reflorium/shared';
import { autoClean, isEtAl, isRulersName } from '../authors';
import { isCollectiveName } from './organisations';
import { bareName, spacePoints, takeSuffix } from './prepare';
import { type NameParts, readWords } from './rules';

export interface NameOptions {
  /** Names without a comma are read family name first; true unless given. */
  familyNameFirst?: boolean;
  /** The text is the name of an organisation. */
  collective?: boolean;
}

/** Reads a name as far as one of the rules covers it; `level` names that rule. */
export function readName(text: string, options: NameOptions = {}): AuthorName {
  const inBraces = /^\s*\{+([^{}]*)\}+\s*$/.exec(text)?.[1];
  if (inBraces !== undefined || options.collective) {
    return { collective: inBraces ?? text, level: 'collective', bak: text };
  }
  const bak = bareName(text.replace(/[{}]/g, ''));
  // Without a family name the text stays whole.
  if (isRulersName(bak)) return { bak };
  const { text: bare, jr } = takeSuffix(bak);
  const name: AuthorName = readParts(spacePoints(bare), options.familyNameFirst ?? false);
  if (jr) name.jr = jr;
  name.bak = bak;
  return name;
}

function readParts(name: string, familyNameFirst: boolean): NameParts {
  if (isCollectiveName(name)) return { collective: name, level: '9.0' };
  if (isEtAl(name)) return { collective: 'others', level: '0.0 <et al.>' };
  const [last, ...given] = name.split(',');
  // With more commas it is no single name, and stays whole.
  if (given.length > 2) return {};
  if (given.length > 0) return { last, first: given.join(' '), level: '0.0' };
  return readWords(name, familyNameFirst);
}

/** Reads one name into a cleaned record; a list of texts gives a list. */
export function parseAuthor(text: string, options?: NameOptions): AuthorName;
export function parseAuthor(texts: readonly string[], options?: NameOptions): AuthorName[];
export function parseAuthor(
  text: string | readonly string[],
  options: NameOptions = {},
): AuthorName | AuthorName[] {
  if (typeof text !== 'string') return text.map((one) => parseAuthor(one, options));
  const { familyNameFirst = true } = options;
  const name = readName(text, { ...options, familyNameFirst });
  // Weinan E is written "E, Weinan" on purpose where given names come first.
  const isSure = name.level === '0.0' && !familyNameFirst;
  if (/^\s*[a-z]\s*$/i.test(name.last ?? '') && name.first && !isSure) moveLetter(name);
  if (!name.level) name.collective = name.bak;
  autoClean(name);
  return name;
}

/** Reads a name as people write it, given names first: "Ada King Lovelace", or "Lovelace, Ada". */
export const parseFullName = (text: string, options?: Pick<NameOptions, 'collective'>): AuthorName =>
  parseAuthor(text, { ...options, familyNameFirst: false });

/** A single letter is hardly a family name: it joins the given names, and their first word takes its place. */
function moveLetter(name: AuthorName): void {
  const letter = name.last!.trim();
  const words = name.first!.trim().split(/\s+/);
  // "n" for a name, "i" for a single letter.
  const shape = words
    .map((word) => (/[a-z]{3}/i.test(word) ? 'n' : /^[a-z]$/i.test(word) ? 'i' : '?'))
    .join('');
  if (/^n(?:n|ii|ni|nn)?$/.test(shape)) {
    name.last = words[0];
    name.first = [...words.slice(1), letter].join(' ');
  } else {
    name.collective = name.bak;
    delete name.first;
    delete name.last;
  }
}
