import table from './data/jurisdictions.json';
import { straightenApostrophes, withoutStops } from './spellings';

export interface CourtAbbreviationEntry {
  /** The abbreviation as it is cited. */
  name: string;
  /** The court's name; a few abbreviations tell the jurisdiction alone. */
  court?: string;
  /** The abbreviation to write where a court has several. */
  default?: boolean;
}

export interface JurisdictionEntry {
  /** Its levels are separated by bars: "US|First Circuit|D. Massachusetts". */
  name: string;
  abbr: readonly CourtAbbreviationEntry[];
}

export interface JurisdictionMatch {
  readonly jurisdiction?: string;
  readonly court?: string;
}

/** The American jurisdictions by the keys that citation processors know them by. */
export const jurisdictions: ReadonlyMap<string, JurisdictionEntry> = new Map(
  Object.entries<JurisdictionEntry>(table),
);

/** Stops count in the name of a court. */
const courtKey = (court: string) =>
  straightenApostrophes(court.toUpperCase())
    .replace(/\s+/g, '')
    .replace(/^DIST\.COURT$/, 'DISTRICTCOURT');

const keysByName = new Map([...jurisdictions].map(([key, { name }]) => [withoutStops(name), key]));

/** An abbreviation that two courts share tells nothing. */
const matches = new Map<string, JurisdictionMatch>();
/** By the jurisdiction's key and the court's name. */
const abbreviations = new Map<string, string>();

for (const [key, { name: jurisdiction, abbr }] of jurisdictions) {
  for (const { name, court } of abbr) {
    const text = withoutStops(name);
    matches.set(text, matches.has(text) ? {} : { jurisdiction, court });
  }
  for (const { name, court } of [...abbr.filter((entry) => entry.default), ...abbr]) {
    const place = court && `${key} ${courtKey(court)}`;
    if (place && !abbreviations.has(place)) abbreviations.set(place, name);
  }
}

/** The jurisdiction and the court that an abbreviation such as "Fed. Cir." stands for, if it stands for one. */
export const getJurisdiction = (abbreviation?: string): JurisdictionMatch =>
  matches.get(withoutStops(abbreviation ?? '')) ?? {};

/** The key of a jurisdiction by its name, or "". */
export const getJurisdictionCSL = (name?: string): string => keysByName.get(withoutStops(name ?? '')) ?? '';

/** The same for a name as people type it, such as "Alaska", "Second Circuit" or "D. Mass.". */
export const findJurisdictionKey = (typed?: string): string =>
  getJurisdictionCSL(typed) ||
  getJurisdictionCSL(`US|${typed}`) ||
  getJurisdictionCSL(getJurisdiction(typed).jurisdiction);

/** How a court is cited within a jurisdiction. What the table doesn't know stays as it is. */
export const getCourtAbbreviation = (court?: string | null, key = ''): string =>
  abbreviations.get(`${key} ${courtKey(court ?? '')}`) ?? court ?? '';
