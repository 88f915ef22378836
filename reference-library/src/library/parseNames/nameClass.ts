import { getRegExp } from '../authors';
import { isCollectiveName } from './organisations';
import { dropAffiliationNumbers, dropTitles } from './prepare';

/** The form of a name by its tokens: I for initials, L for a capitalised word, N for any other. */
const nameClasses = {
  I: /^I+$/,
  L: /^N{0,2}L$/,
  D: /^(?:L{2,4}|L{1,3}N{1,2}L{1,2})$/,
  B: /^I{1,4}N{0,2}L+$/,
  A: /^L{0,2}N{0,2}L+,?I{1,4}$/,
  E: /^L{1,3}I{1,4}N{0,2}L+$/,
  F: /^L,(?:L{1,4}|L{1,2}I{1,2})$/,
};

export type NameClass = keyof typeof nameClasses | 'C' | 'N';

/** J., JR, -P., J-P */
const initials = '^(?:-?[__universalUC__]{1,3}\\.?|[__universalUC__]-[__universalUC__]|(?:Kh|Ye|Sh)\\.)$';
/** Smith, d'Onofrio, al-Qaimari */
const capitalisedWord = "^(?:[__universalLC__]+['-]?)?[__universalUC__]\\S*[__universalLC__]";

function tokenLetter(token: string): string {
  if (token === ',') return ',';
  if (/^[.\-:;'"]+$/.test(token)) return '';
  // A suffix reads like a last word.
  if (/^I{2,3}$|^IV$/.test(token)) return 'L';
  if (getRegExp(initials).test(token)) return 'I';
  return getRegExp(capitalisedWord).test(token) ? 'L' : 'N';
}

const tokensOf = (text: string) =>
  text.replaceAll('.', '. ').replaceAll(',', ' , ').trim().split(/\s+/).map(tokenLetter).join('');

/** What a text looks like: "C" is an organisation, "N" no name at all. */
export function authorStringClassification(text: string): NameClass {
  if (/^The\s/.test(text) || isCollectiveName(text)) return 'C';
  const tokens = tokensOf(dropTitles(dropAffiliationNumbers(text)));
  const found = Object.entries(nameClasses).find(([, form]) => form.test(tokens));
  return (found?.[0] as NameClass | undefined) ?? 'N';
}

/** One to three capitalised words, with particles or without. */
export const looksLikeFamilyName = (text: string): boolean => /^L{0,2}N{0,2}L{1,2}$/.test(tokensOf(text));

/** Family name, comma, given names. The family name may be several words only where commas separate no names. */
export function isReversed(text: string, commasSeparateNames = true): boolean {
  if (text.split(',').length !== 2) return false;
  return (
    'AF'.includes(authorStringClassification(text)) ||
    (!commasSeparateNames && /^N{0,2}L{1,3},[LNI]{1,5}$/.test(tokensOf(text)))
  );
}

/** Two or three names written as one word, such as JohnSmith. */
export function isConcatenatedAuthor(text: string): { flag: boolean; parts: string[] } {
  const word = '[__universalUC__][__universalLC__]+';
  const flag = getRegExp(`^(?:${word}){2,3}$`).test(text);
  return { flag, parts: flag ? [...text.matchAll(getRegExp(word, 'g'))].map(([part]) => part) : [] };
}
