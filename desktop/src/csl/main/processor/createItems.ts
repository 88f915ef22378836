import { type CslItem, doWrite } from '@reflorium/reference-library/csl';
import { jurisdictions } from '@reflorium/reference-library/jurisdictions';
import type { DocPub } from '@reflorium/shared';
import { getReferenceId } from '../../common/getReferenceId';
import type { ClusterForCsl } from '../../common/types';
import { fitToStyle, type StyleTraits } from './fitToStyle';

/** No title or name is longer. Over a crafted one the processor would take minutes, and no document be formatted. */
export const longestText = 2000;
/** These are long, and printed as they stand. */
const longFields = new Set(['abstract', 'note']);

/** Of a text with several lines some styles print the first alone, and others none of the blanks between. */
function trimTexts(pub: DocPub, text: string): DocPub {
  if (text.length <= longestText && !/\\[rn]/.test(text)) return pub;
  return JSON.parse(text, (name, value) =>
    typeof value === 'string' && !longFields.has(name)
      ? value.slice(0, longestText).replace(/[\r\n]+/g, ' ')
      : value,
  );
}

/** Some styles print the jurisdiction as it stands, and its key, such as "us:ak", says nothing to a reader. */
function nameJurisdiction(item: CslItem): CslItem {
  const known = jurisdictions.get(String(item.jurisdiction));
  return known ? { ...item, jurisdiction: known.name.split('|').at(-1) } : item;
}

/** The reference as the processor takes it. `text` is the same reference, written down. */
export function writeItem(
  pub: DocPub,
  includeDOI: boolean,
  text = JSON.stringify(pub),
  lang?: string,
): CslItem {
  const record = { ...trimTexts(pub, text), _id: getReferenceId(pub) };
  const write = (pubtype = record.pubtype) =>
    doWrite({ ...record, pubtype }, { includeDOI, lang, noDataBackup: true });
  try {
    // A document may hold a type that this version does not know.
    return nameJurisdiction(write() ?? (write('RF_MISC') as CslItem));
  } catch (error) {
    // One reference must not stop all others of the document.
    console.error('A reference can’t be written for the citation processor', error);
    return { id: record._id, type: 'document', title: String(pub.title ?? '') };
  }
}

interface KeptItem {
  /** The reference that it was made of. */
  text: string;
  item: CslItem;
}

/**
 * The references of a document as the processor takes them, in the order of their first citations. Each stays the same
 * object until it changes. Copies may differ for a while: the one that was changed last counts, and goes on counting.
 */
export function createItems(
  includeDOI: boolean,
  isApa: boolean,
  uses: Omit<StyleTraits, 'isApa' | 'locale'>,
  locale?: string,
) {
  const style: StyleTraits = { ...uses, isApa, locale };
  let items = new Map<string, KeptItem>();

  /** Much of a reference is nothing to its citations, such as labels and what the user has noted on it. */
  function renew(known: KeptItem | undefined, text: string, pub: DocPub): KeptItem {
    if (known?.text === text) return known;
    const item = writeItem(pub, includeDOI, text, locale);
    fitToStyle(item, pub, style);
    const isSame = known && JSON.stringify(known.item) === JSON.stringify(item);
    return { text, item: isSame ? known.item : item };
  }

  return (
    clusters: readonly ClusterForCsl[],
    changedClusterIds: ReadonlySet<string>,
  ): ReadonlyMap<string, CslItem> => {
    const chosen = new Map<string, { text: string; pub: DocPub; rank: number }>();
    for (const { id: clusterId, pubs } of clusters) {
      for (const pub of pubs) {
        const id = getReferenceId(pub);
        const text = JSON.stringify({ ...pub, _id: id, _cite_options: undefined });
        const rank = changedClusterIds.has(clusterId) ? 2 : Number(text === items.get(id)?.text);
        if (rank > (chosen.get(id)?.rank ?? -1)) chosen.set(id, { text, pub, rank });
      }
    }
    items = new Map(Array.from(chosen, ([id, { text, pub }]) => [id, renew(items.get(id), text, pub)]));
    return new Map(Array.from(items, ([id, { item }]) => [id, item]));
  };
}
