import { filterElasticStopWords, getStringByteSize } from '@reflorium/shared';
import type { IconName } from '../Icon/Icon';

/** A piece of a query: text, the value of one field, or something that was looked up. */
export interface SearchChip {
  type: 'text' | 'filter' | 'lookup';
  /** Unique among the chips of one field. */
  id: number | string;
  /** What is shown, and searched for unless there is a `fullValue`. */
  value: string;
  /** What a filter or lookup is for; empty for text. */
  field: string;
  fieldDisplayText?: string | undefined;
  charactersToTrigger?: number | undefined;
  /** Edited values have to match it whole. */
  charactersConstraint?: RegExp | undefined;
  fullValue?: string | undefined;
  icon?: IconName | undefined;
  /** What else is known of the chosen author or folder. */
  data?: object | undefined;
  labelPrefix?: string;
  labelSuffix?: string;
}

export interface SearchFilter {
  id: string;
  name: string;
  /** From which size on its chip counts. */
  charactersToTrigger?: number;
  charactersConstraint?: RegExp;
}

export interface SearchObject {
  /** The text, as far as it is worth a search. */
  searchQuery: string;
  queryFilters: SearchChip[];
  lookupFilters: SearchChip[];
  fieldFilters: SearchChip[];
  /** All text of the field outside filters and lookups, however short. */
  plainText: string;
}

export const createSearchObject = (plainText = ''): SearchObject => ({
  searchQuery: '',
  queryFilters: [],
  lookupFilters: [],
  fieldFilters: [],
  plainText,
});

export const holdsOnlyStopWords = (text: string) => filterElasticStopWords(text) === '';

function counts({ type, field, value, charactersToTrigger }: SearchChip, least: number): boolean {
  if (type === 'lookup') return true;
  const limit = (type === 'filter' && charactersToTrigger) || least;
  return getStringByteSize(value) >= limit && (field === 'author' || !holdsOnlyStopWords(value));
}

/** What chips and text ask for. A lookup that leaves no chip comes first. */
export function buildSearchObject(
  chips: readonly SearchChip[],
  text: string,
  least: number,
  oneOffLookup?: SearchChip,
): SearchObject {
  const counting = chips.filter((chip) => counts(chip, least));
  const ofType = (type: SearchChip['type']) => counting.filter((chip) => chip.type === type);
  const texts = chips.filter(({ type }) => type === 'text').map(({ value }) => value);
  return {
    searchQuery: getStringByteSize(text.trim()) >= least ? text : '',
    queryFilters: ofType('text'),
    lookupFilters: [...(oneOffLookup ? [oneOffLookup] : []), ...ofType('lookup')],
    fieldFilters: ofType('filter'),
    plainText: [...texts, text].join(' ').trim(),
  };
}

/** Where two letters are enough, people are sought who are called An or No. */
const mayBeName = (text: string) => /^\p{L}{2}$/u.test(text.trim());

export const isWorthSearching = ({
  searchQuery,
  queryFilters,
  lookupFilters,
  fieldFilters,
}: SearchObject): boolean =>
  !holdsOnlyStopWords(searchQuery) ||
  mayBeName(searchQuery) ||
  queryFilters.length + lookupFilters.length + fieldFilters.length > 0;
