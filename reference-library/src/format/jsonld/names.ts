import type { AuthorName } from '@reflorium/shared';
import { isTainted, parseAuthorList } from '../../library/parseNames';
import { stripHtml } from '../../runtime/strings';
import { convertHtmlEntitiesToUnicode } from '../../runtime/text';
import { dropBylineWords, dropLetters, readPageName, splitAsianNames, splitPair } from '../reader/pageNames';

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

/**
 * The persons and organisations that a text names; one in braces is an organisation. `endings` are names that may
 * follow theirs.
 */
export function _parseAuthors(source: string, endings: readonly string[] = []): AuthorName[] {
  const text = convertHtmlEntitiesToUnicode(source.slice(0, longestNames));
  if (text.includes('[object')) return [];
  const [, organisation] = /^\{(.+)\}$/s.exec(text) ?? [];
  if (organisation) return isTainted(organisation) ? [] : [{ collective: organisation }];
  const bare = dropBylineWords(dropLetters(bareNames(text, endings)));
  // Some sign with the name of the paper, which leaves nothing, or "The".
  const names = /^(?:the|.{0,2})$/i.test(bare) && text.length > 2 ? text : bare;
  if (isTainted(names) || /^[a-z]*$/.test(names)) return [];
  if (names === 'Al Jazeera') return [{ collective: names }];
  const asian = splitAsianNames(names);
  if (asian) return asian.map(readPageName);
  if (/[,;&]|\sand\s/.test(names)) {
    // "Anna Schmidt, Peter Müller und Karl Weber"
    return parseAuthorList(names.split(',').flatMap(splitPair).join(','), { auto: true });
  }
  return splitPair(names).map(readPageName);
}
