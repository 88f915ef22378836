import type { Pub } from '@reflorium/shared';
import { readPageDate } from '../reader/pageDates';
import { readPageName } from '../reader/pageNames';
import { textIn } from '../reader/xmlText';
import { listedNames, setIf } from './actions';
import type { SitePage } from './page';
import { createPageReader } from './siteReader';

function readAuthors(page: SitePage): Pub['author'] {
  const names = page.attribute('div.citation', 'data-authors');
  if (/the editors of/i.test(names) && /britannica/i.test(names))
    return [{ collective: 'The Editors of Encyclopedia Britannica' }];
  if (names) return listedNames(names);
  const [source] = page.all('div.written-by + div.source');
  return (
    source &&
    page
      .all('a', source)
      .map(textIn)
      .filter((name) => name && !/see all/i.test(name))
      .map(readPageName)
  );
}

function read(page: SitePage): Pub {
  const record: Pub = { pubtype: 'RF_ENCYCLOPEDIA_ARTICLE', booktitle: 'Encyclopedia Britannica' };
  const tag = (selector: string) => page.attribute(`meta[${selector}]`, 'content');
  setIf(record, 'title', page.attribute('div.citation', 'data-title') || tag('property="og:title"'));
  setIf(record, 'author', readAuthors(page));
  setIf(record, 'published', readPageDate(page.attribute('div.citation', 'data-published-date')));
  setIf(record, 'abstract', tag('name="description"'));
  const address = tag('property="og:url"');
  setIf(record, 'url', address && [address]);
  return record;
}

export const Britannica = createPageReader('Britannica', read);
