import type { Pub } from '@reflorium/shared';
import { parseDate } from '../../library/dates';
import { checkValidityOfISSN } from '../../library/links';
import { parseAuthor } from '../../library/parseNames';
import type { FieldRule } from '../reader/fillFields';
import { addIsbns, addKeywords, addNames, type DateParts, joinDates } from '../reader/rules';

/** A record while it is filled. */
export type Draft = Pub & DateParts & { startpage?: string; endpage?: string };

type Rule = FieldRule<Draft, string>;

const nameFields = ['author', 'editor', 'contributor', 'translator', 'series_editor'] as const;

function readName(value: string) {
  const name = parseAuthor(value, { familyNameFirst: value.includes(',') });
  return name.last || name.collective ? name : undefined;
}

function readSerialNumber(record: Draft, value: string): void {
  if (record.pubtype === 'RF_BOOK' || record.pubtype === 'RF_BOOK_CHAPTER') addIsbns(record, value);
  else record.issn = checkValidityOfISSN(value) || record.issn;
}

/** Year and month stand apart, but each may say more: "2002/03", "Mar 15". */
function addDate(record: Draft, value: string): void {
  const text = /\d{4}/.test(value) ? value : `${value} ${record.year ?? ''}`;
  const date = joinDates([record, parseDate(text)]);
  Object.assign(record, date.year ? date : { month: value });
}

/** How the values of a field are stored. Any other field keeps its last. */
export const rules: ReadonlyMap<string, Rule> = new Map<string, Rule>([
  ...nameFields.map((field) => [field, addNames(field, readName)] as const),
  ['keywords', (record, value) => addKeywords(record, value.split(' -- '))],
  ['issn', readSerialNumber],
  ['url', (record, value) => record.url?.push(value)],
  [
    'endpage',
    (record, value) => {
      if (record.startpage && record.startpage !== value) record.endpage = value;
    },
  ],
  ['year', addDate],
  ['month', addDate],
  [
    'note',
    (record, value) => {
      record.note = (record.note ?? '') + value;
    },
  ],
]);
