import type { Pub } from '@reflorium/shared';
import { recordsIn, say } from '../../runtime/answerMembers';
import { decode, type Values } from '../../runtime/objects';
import { AbstractReader } from '../reader';
import { cleanAll } from '../reader/cleanRecord';
import { namesIn } from '../reader/pageNames';
import { setIf } from './actions';

const members = { title: 'title', doi: 'doi', arxivId: 'arxivid', venue: 'journal' };

const _readSemanticScholarItems = (items: readonly Values[]): Pub[] =>
  items.map((item) => {
    const record: Pub = { pubtype: 'RF_ARTICLE', author: namesIn(item.authors) };
    for (const [member, field] of Object.entries(members)) setIf(record, field, say(item[member]));
    setIf(record, 'url', say(item.url) && [say(item.url)]);
    setIf(record, 'published', say(item.year) && { year: say(item.year) });
    return record;
  });

export const SemanticScholar = AbstractReader.extend({
  _readSemanticScholarItems,
  getName: () => 'Semantic Scholar',
  doRead: (input: unknown): Pub[] =>
    cleanAll(
      _readSemanticScholarItems(recordsIn(typeof input === 'string' && input ? decode(input) : input)),
    ),
});
