import type { AuthorName } from '@reflorium/shared';
import { isTainted, parseAuthor, parseAuthorList } from '../../library/parseNames';
import { stripHtml } from '../../runtime/strings';

/** A longer text names nobody. */
const longestNames = 5000;

/** The text without the name of the paper or agency at its end: "Jane Doe Associated Press". */
function dropEnding(text: string, ending: string): string {
  const rest = text.trimEnd();
  return ending && rest.toLowerCase().endsWith(ending.toLowerCase()) ? rest.slice(0, -ending.length) : text;
}

/** A name without what pages write around it: "By Jane Doe | The Paper". */
function bareNames(text: string, endings: readonly string[]): string {
  const names = endings
    .map((ending) => ending.replace(/^The /i, '').trim())
    .reduce(dropEnding, text)
    .replace(/^\s*By\s+/i, '')
    .replace(/\|.*/s, '')
    .replace(/(?<!\S)\S*@\S*/g, '')
    .trimEnd()
    .replace(/\sThe$/, '')
    .replace(/(?<![\d,;])[\d,;]+$/, '');
  return stripHtml(names, { replacement: '' }).trim();
}

/** The persons and organisations that a text names. `endings` are names that may follow theirs. */
export function _parseAuthors(source: string, endings: readonly string[] = []): AuthorName[] {
  const text = source.slice(0, longestNames);
  if (text.includes('[object')) return [];
  const bare = bareNames(text, endings);
  const names = bare.length <= 2 && text.length > 2 ? text : bare;
  if (isTainted(names) || /^[a-z]*$/.test(names)) return [];
  if (names === 'Al Jazeera') return [{ collective: names }];
  if (/[,;&]|\sand\s/.test(names)) return parseAuthorList(names, { auto: true });
  return [parseAuthor(names, { familyNameFirst: false })];
}
