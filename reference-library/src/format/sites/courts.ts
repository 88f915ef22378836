import type { Pub } from '@reflorium/shared';
import { autoCleanLegalDocs } from '../../library/legal/autoCleanLegalDocs';
import { getJurisdiction } from '../../library/legal/jurisdictions';
import { toTitleCase } from '../../runtime/strings';
import { readPageDate } from '../reader/pageDates';
import { textIn } from '../reader/xmlText';
import { setIf } from './actions';
import { normalizeStr, type SitePage, textBefore } from './page';
import { createPageReader } from './siteReader';

interface Decision {
  volume: string;
  journal: string;
  pages: string;
  court?: string;
  year?: string;
}

/**
 * Reads a citation such as "10 A.3d 942 (Conn. 2011)": volume, reporter, page, and in parentheses the court, the year or
 * both.
 */
function readCitation(text: string): Decision | undefined {
  const found = /^\(?(\d+) (\D.{0,80}?) (\d+)(?!\w)(?: \((?:(.{1,80}) )?(\d{4})\))?/.exec(text);
  if (!found) return undefined;
  const [, volume, reporter, pages, court, year] = found;
  const journal = reporter!.replace(/^\(|\)$/g, '');
  return { volume: volume!, journal, pages: pages!, court, year };
}

/** Reads the date of a decision, which is the last one in the text: "Argued May 2, 1957. Decided January 17, 1958." */
const readDecisionDate = (text: string) =>
  readPageDate(/[a-z]{3,9}\.? \d\d?, \d{4}(?!.*\d, \d{4})/i.exec(text)?.[0] ?? text.replace(/\.$/, ''));

/**
 * Reads court and jurisdiction from the end of a heading: "… - Court of Appeals, 9th Circuit 2008" or "… - NY: Appellate
 * Div. 2001".
 */
function readHeading(record: Pub, heading: string): void {
  const last = heading.split('-').at(-1)!.trimEnd();
  const [first = '', second] = last
    .replace(/(?<!\d)\d+$/, '')
    .split(',')
    .map(normalizeStr);
  const [place, ...court] = first.split(':').map(normalizeStr);
  const name = court.length > 0 ? court.join(': ') : first;
  setIf(record, 'court', name);
  const found = court.length > 0 ? getJurisdiction(place!).jurisdiction : undefined;
  setIf(record, 'jurisdiction', found ?? (second && getJurisdiction(second).jurisdiction));
}

function readCase(page: SitePage): Pub {
  const record: Pub = { pubtype: 'RF_CASE' };
  const lines = page.all('#gs_opinion center').map(textIn);
  const { year, court, ...citation } = readCitation(lines[0] ?? '') ?? {};
  const published = readDecisionDate(lines.at(-1) ?? '') ?? (year && { year });
  Object.assign(record, citation, published && { published });
  setIf(record, 'title', toTitleCase(page.say('#gsl_case_name')).replace(/ V(?=\.? )/, ' v'));
  setIf(record, 'number', page.sayAll('#gs_opinion center a'));
  readHeading(record, page.say('#gs_hdr_md h1'));
  autoCleanLegalDocs(record);
  record.jurisdiction ??= 'United States';
  return record;
}

function readOpinion(page: SitePage): Pub {
  const record: Pub = { pubtype: 'RF_CASE' };
  const pieces = page.say('article > h2').split(/ ?, ?/);
  if (pieces.length > 1) {
    const citation = readCitation(pieces.pop()!);
    record.title = pieces.join(', ');
    if (citation) {
      const { year, court = page.say('article > h3'), ...source } = citation;
      Object.assign(record, source, court && { court }, year && { published: { year } });
    }
  }
  const paragraphs = page.all('p').map(textIn);
  const docket = paragraphs.filter((text) => text.includes('Docket Number')).join(' ');
  setIf(record, 'number', /Number ?: ?(.*)/.exec(docket)?.[1]);
  for (const element of page.all('span.meta-data-value')) {
    const label = textBefore(element);
    const value = textIn(element);
    if (/docket number/i.test(label)) record.number ||= value;
    else if (/filed/i.test(label)) record.published ??= readPageDate(value);
  }
  const { jurisdiction, court } = getJurisdiction(record.court ?? '');
  if (jurisdiction) Object.assign(record, { jurisdiction }, court && { court });
  return record;
}

export const GoogleScholarCases = createPageReader('GoogleScholarCases', readCase);

export const CourtListener = createPageReader('CourtListener', readOpinion);
