import { lazy } from '@reflorium/shared';
import table from './data/abbreviations.json';
import { withoutStops } from './spellings';

const categories = [
  'classic',
  'collection-title',
  'container-title',
  'hereinafter',
  'institution-entire',
  'institution-part',
  'nickname',
  'number',
  'place',
  'title',
] as const;
const phrases = ['container-phrase', 'title-phrase'] as const;

type Category = (typeof categories)[number] | (typeof phrases)[number];

/** From full forms to short ones. A short form may begin with an instruction to the citation processor. */
type AbbreviationList = Readonly<Record<string, string>>;
type CategoryTable = Readonly<Partial<Record<Category, AbbreviationList>>>;

const emptyLists = (names: readonly Category[]): CategoryTable =>
  Object.fromEntries(names.map((name) => [name, {}]));

/** The abbreviations of law by jurisdiction, in the layout of a citation processor. */
export const abbr: Readonly<Record<string, CategoryTable>> = Object.fromEntries(
  Object.entries<CategoryTable>(table).map(([jurisdiction, lists]) => [
    jurisdiction,
    { ...emptyLists(jurisdiction === 'us' ? [...categories, ...phrases] : categories), ...lists },
  ]),
);

const reporters = () =>
  Object.values(abbr).flatMap((lists) => Object.entries(lists['container-title'] ?? {}));

const abbreviations = lazy(() => {
  const map = new Map<string, string>();
  for (const [name, short] of reporters())
    if (!map.has(name)) map.set(name, short.replace('!authority>>>', ''));
  return map;
});

/** The short form of a law reporter's full name, or "". */
export const getAbbreviation = (name: string): string => abbreviations().get(name) ?? '';

/** A table for a citation processor, with lists that it may fill. */
export const getAbbreviations = () => ({
  default: emptyLists([...categories, ...phrases]),
  'institution-part': { ...abbr.ca?.['institution-part'] },
});

/** From the abbreviations of law reporters to their full names. Of several names the longest counts. */
export function getReporterMap(normalise = false): Map<string, string> {
  const map = new Map<string, string>();
  for (const [name, short] of reporters()) {
    const key = normalise ? withoutStops(short).replace('!AUTHORITY>>>', '') : short;
    if (name.length > (map.get(key)?.length ?? 0)) map.set(key, name);
  }
  return map.set('US', 'United States Reports');
}
