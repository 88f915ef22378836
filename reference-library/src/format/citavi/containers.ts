import type { Pub } from '@reflorium/shared';
import { collectIdList } from '../../library/identity';
import { unique } from '../../runtime/array';

/** What a part says of itself, if it says it at all; its container's value counts otherwise. */
const ownFields = ['pubtype', 'kind', 'originally_published', 'language', 'abstract', 'number'] as const;
/** What leads to a work or to a place in it, and what it is about, is never that of its container. */
const ownPlaces = ['doi', 'pmid', 'citekey', 'pages', 'keywords'] as const;
/** What a part says only where its container doesn't. */
const lentFields = ['editor', 'published', 'note', 'publisher', 'volume'] as const;

/** Whether a work is known by a link. Parts that shared it would be taken for one another, and for their container. */
const isOfWork = (link: string) => collectIdList({ url: [link] }).some((key) => key.startsWith('url:'));

/** A chapter, song or the like as a part of what it stands in. Both records are not yet cleaned. */
export function placeInContainer(part: Pub, container: Pub): Pub {
  const merged = { ...container };
  const take = (fields: readonly (keyof Pub)[]) => {
    for (const field of fields) if (part[field]) Object.assign(merged, { [field]: part[field] });
  };
  for (const field of ownPlaces) delete merged[field];
  take([...ownPlaces, ...ownFields]);
  take(lentFields.filter((field) => !container[field]));
  if (part.title) Object.assign(merged, { title: part.title, booktitle: container.title });
  if (part.author) {
    merged.author = part.author;
    if (!container.editor && container.author) merged.editor = container.author;
  }
  const links = (container.url ?? []).filter((link) => !isOfWork(link));
  merged.url = unique([...links, ...(part.url ?? [])]);
  return merged;
}
