import type { Pub } from '@reflorium/shared';
import { AbstractReader } from '../reader';
import { cleanAll } from '../reader/cleanRecord';
import { normalizeStr, openPage, type SitePage } from './page';

/** The reader of one site's pages. It gives one record, also of a page that holds nothing that it knows. */
export function createPageReader<M extends object>(name: string, read: (page: SitePage) => Pub, members?: M) {
  const _readHTML = (page: unknown): Pub => read(openPage(page));
  return AbstractReader.extend({
    ...(members as M),
    _readHTML,
    normalizeStr,
    getName: () => name,
    doRead: (page: unknown): Pub[] => cleanAll([_readHTML(page)]),
  });
}
