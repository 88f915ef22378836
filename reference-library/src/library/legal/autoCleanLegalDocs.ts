import { lazy, type Pub } from '@reflorium/shared';
import { isString } from '../../runtime/objects';
import { getAbbreviation, getReporterMap } from './abbreviations';
import { straightenApostrophes, withoutStops } from './spellings';

const reporterNames = lazy(
  () => new Map([...getReporterMap(true)].map(([key, name]) => [straightenApostrophes(key), name])),
);

/** Gives the law reporter of a case its full name and its usual abbreviation, however that was written. */
export function autoCleanLegalDocs(record: Pub): void {
  if (!isString(record.journal)) return;
  const name = reporterNames().get(straightenApostrophes(withoutStops(record.journal)));
  if (!name) return;
  record.journalfull = name;
  record.journal = getAbbreviation(name);
}
