import type { Pub } from '@reflorium/shared';
import { readPageDate } from '../reader/pageDates';
import { textIn } from '../reader/xmlText';
import { applyRows, set, setIf, toActions } from './actions';
import { type SitePage, termsIn, textAfter } from './page';
import { createPageReader } from './siteReader';

/** Reads a date that begins with the month: "03/05/2017 at 8:45 am". */
function readDate(record: Pub, value: string): void {
  const [date = ''] = value.split(' ', 1);
  if (/^\d+\/\d+\/\d{4}$/.test(date)) record.published ??= readPageDate(date);
}

const actions = toActions({
  'Publication Date:|Filed at:': readDate,
  'Document Citation:': (record, value) => setIf(record, 'volume', /(?<!\d)(\d+) FR/.exec(value)?.[1]),
  'Page:': (record, value) => setIf(record, 'pages', /(?<!\d)\d+-\d+/.exec(value)?.[0]),
  'Shorter Document URL': (record, value) => setIf(record, 'url', value.match(/http\S*/)?.slice(0, 1)),
  'Scheduled Publication Date:': (record) => {
    record.title = `${record.title ?? ''} [Public Inspection Version]`;
  },
  'Document Number:': set('number'),
});

function read(page: SitePage): Pub {
  const record: Pub = { pubtype: 'RF_MISC', journal: 'Federal Register' };
  setIf(record, 'title', page.say('#metadata_content_area > h1'));
  const setAgencies = (names: readonly string[]) => {
    const agencies = names.filter(Boolean).map((collective) => ({ collective }));
    setIf(record, 'author', agencies.length > 0 && agencies);
  };
  setAgencies(page.all('.agencies a').map(textIn));
  readDate(record, page.say('.date'));
  for (const section of page.all('[id^="h-"]')) {
    const heading = textIn(section);
    if (heading === 'AGENCY:' && !record.author) setAgencies([textAfter(section)]);
    else if (heading === 'SUMMARY:') setIf(record, 'abstract', textAfter(section));
  }
  return applyRows(record, termsIn(page, 'dt'), actions);
}

export const FederalRegister = createPageReader('FederalRegister', read);
