import { type CslItem, doWrite } from '@reflorium/reference-library/csl';
import { jurisdictions } from '@reflorium/reference-library/jurisdictions';
import type { DocPub } from '@reflorium/shared';
import { getReferenceId } from '../../common/getReferenceId';
import type { ClusterForCsl } from '../../common/types';
import { fitToStyle, type StyleTraits } from './fitToStyle';

/** Longer texts are cut. No real title or name is longer, but the processor would need minutes for a crafted one. */
export const longestText = 2000;
/** Fields that are never cut. They may be long, and styles print them unchanged. */
const longFields = new Set(['abstract', 'note']);

/** Cuts long texts and joins lines. Some styles would print only the first line, others no blank between the lines. */
function trimTexts(pub: DocPub, text: string): DocPub {
  if (text.length <= longestText && !/\\[rn]/.test(text)) return pub;
  return JSON.parse(text, (name, value) =>
    typeof value === 'string' && !longFields.has(name)
      ? value.slice(0, longestText).replace(/[\r\n]+/g, ' ')
      : value,
  );
}

/** Replaces the key of a jurisdiction, such as "us:ak", with its name, because some styles print it unchanged. */
function nameJurisdiction(item: CslItem): CslItem {
  const known = jurisdictions.get(String(item.jurisdiction));
  return known ? { ...item, jurisdiction: known.name.split('|').at(-1) } : item;
}

/** Returns the processor's item for a reference. `text` is the same reference as JSON. */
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
    // A document may contain a type that this version doesn't know.
    return nameJurisdiction(write() ?? (write('RF_MISC') as CslItem));
  } catch (error) {
    // An error in one reference must not affect the others.
    console.error('A reference can’t be written for the citation processor', error);
    return { id: record._id, type: 'document', title: String(pub.title ?? '') };
  }
}

interface KeptItem {
  /** The reference as JSON. */
  text: string;
  item: CslItem;
}

/**
 * Creates a function that returns the items of a document's references, in the order of their first citations. An item
 * stays the same object until it changes. Citations may have different copies of a reference. The copy that was changed
 * last is used, also in later calls.
 */
export function createItems(
  includeDOI: boolean,
  isApa: boolean,
  uses: Omit<StyleTraits, 'isApa' | 'locale'>,
  locale?: string,
) {
  const style: StyleTraits = { ...uses, isApa, locale };
  let items = new Map<string, KeptItem>();

  /** Returns the known item if citations look the same, for example after a change to labels or notes. */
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
