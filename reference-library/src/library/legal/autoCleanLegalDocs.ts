import { lazy, type Pub } from '@reflorium/shared';
import { isString } from '../../runtime/objects';
import { getAbbreviation, getReporterMap } from './abbreviations';
import { straightenApostrophes, withoutStops } from './spellings';

const reporterNames = lazy(
  () => new Map([...getReporterMap(true)].map(([key, name]) => [straightenApostrophes(key), name])),
);

/** Usual abbreviations that, without their stops, are those of a reporter that hardly anybody cites. */
const usualSpellings: ReadonlyMap<string, string> = new Map([
  ['Cai', "Caines' Reports"],
  ['Pac', 'Pacific Reporter'],
  ['Pac2d', 'Pacific Reporter 2d'],
  ['Pac3d', 'Pacific Reporter 3d'],
]);

/** The full name of a law reporter by its abbreviation, however that is written. */
export const findReporter = (abbreviation: string): string | undefined =>
  usualSpellings.get(abbreviation.replace(/[\s.]/g, '')) ??
  reporterNames().get(straightenApostrophes(withoutStops(abbreviation)));

/** Gives the law reporter of a case its full name and its usual abbreviation. */
export function autoCleanLegalDocs(record: Pub): void {
  if (!isString(record.journal)) return;
  const name = findReporter(record.journal);
  if (!name) return;
  record.journalfull = name;
  record.journal = getAbbreviation(name);
}
