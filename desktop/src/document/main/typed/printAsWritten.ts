import type { CiteOptions, DocPub } from '@reflorium/shared';
import type { Cluster } from '../../../cluster/main/Cluster';
import { sortByOptions } from '../../../cluster/main/citeOptions';
import type { ClusterForCsl } from '../../../csl/common/types';
import type { WordText } from '../../../csl/main/convertCslOutput';
import type { DocSettings } from '../../../localSettings/common/getDefaultSettings';
import type { Printer } from '../formatting/createPrinter';
import type { DocumentAction } from '../transfer/documentAction';
import { isNameInFront } from './citationText';
import { citeInOldOrder, hasNumbersOf, isOfNumbers } from './oldNumbers';
import { getPrintedText, isAsWritten, type WordFields } from './wordFields';

/** A citation whose text in Word the program hasn't read yet. */
export interface Unread {
  id: string;
  text: string;
  isNote: boolean;
  /** The references with the options from the citation's field. */
  pubs: readonly DocPub[];
  /** The text that another program had written there, if it is known. */
  writtenText: string | undefined;
}

/** The texts that the program prints, by citation. */
export type Texts = ReadonlyMap<string, WordText>;

/** Prints the document. `options` replaces the options of the works in some citations, by citation id. */
export type Print = (options?: ReadonlyMap<string, readonly CiteOptions[]>) => Promise<Texts>;

/**
 * Returns the references that the citation's text stands for. Those of another program's citation come from the
 * cluster, because Word's field doesn't hold them yet.
 */
function dataOf(cluster: Cluster, fields: WordFields): readonly DocPub[] {
  const data = fields.getData(cluster.clusterId);
  return data.length === 0 && cluster.isHandwritten ? cluster.getPubsWithCiteOptions() : data;
}

/**
 * Returns the document's citations as they were when the unread texts were written. This includes deleted ones, so that
 * the others keep their old numbers.
 */
function findDocument({ clusters, newClusterId }: DocumentAction, fields: WordFields): ClusterForCsl[] {
  const all = [...clusters.values()];
  // If the citation in a field is another one now, pasted from elsewhere, the field's data describes it.
  const isPasted = (cluster: Cluster | undefined) =>
    cluster && !fields.findMeaning(cluster) && isAsWritten(fields.getData(cluster.clusterId), cluster.text);
  const known = fields.documents.find(clusters).filter(({ id }) => !isPasted(clusters.get(id)));
  const ids = new Set(known.map(({ id }) => id));
  // Count the notes without the new one, because "Ibid." must directly follow the note that it refers to.
  const newNote = clusters.get(newClusterId)?.note_index || Number.POSITIVE_INFINITY;
  const isAlone = all.filter(({ note_index }) => note_index === newNote).length === 1;
  const others = all
    .filter(({ clusterId }) => !ids.has(clusterId))
    .map((cluster) => {
      const pubs = dataOf(cluster, fields);
      return {
        id: cluster.clusterId,
        note_index: cluster.note_index - (isAlone && cluster.note_index > newNote ? 1 : 0),
        pubs,
        keepsFirst: isNameInFront(getPrintedText(pubs), cluster.text),
      };
    });
  const document = [...known, ...others].filter(({ pubs }) => pubs.length > 0);
  // An undo can restore the texts with which the document was opened.
  if (known.length === 0) fields.documents.add(document, clusters);
  return document;
}

const createPrint =
  (document: readonly ClusterForCsl[], settings: DocSettings, printer: Printer): Print =>
  async (options) => {
    const cited = document.map(({ pubs, ...one }) => {
      const others = options?.get(one.id);
      if (!others) return { ...one, pubs };
      return {
        ...one,
        pubs: sortByOptions(pubs, others).map((pub, i) => ({ ...pub, _cite_options: others[i] })),
      };
    });
    return (await printer.print(settings, cited)).citations;
  };

/**
 * Finds the citations with unread texts, and prints the document as the program had written it there. So Word's texts
 * differ from the printed ones only where users have typed something.
 */
export async function printAsWritten(
  action: DocumentAction,
  settings: DocSettings,
  printer: Printer,
  fields: WordFields,
): Promise<{ unread: Unread[]; printed: Texts; print: Print }> {
  const document = findDocument(action, fields);
  const unread = document.flatMap(({ id, note_index, pubs }): Unread[] => {
    const cluster = action.clusters.get(id);
    if (!cluster?.text || fields.findMeaning(cluster)) return [];
    const { text, writtenText } = cluster;
    return [{ id, text, isNote: note_index > 0, pubs, writtenText }];
  });
  const print = createPrint(document, settings, printer);
  if (unread.length === 0) return { unread, printed: new Map(), print };

  /** Prints the document, and finds the texts that have other numbers in Word. */
  async function compare(print: Print, texts = unread) {
    const printed = await print();
    const others = texts.filter(({ id, text }) => !hasNumbersOf(printed.get(id)!.string, text));
    return { unread, printed, print, others };
  }
  const today = await compare(print);
  const isNumeric = [...today.printed.values()].some(({ string }) => isOfNumbers(string));
  if (!isNumeric || today.others.length === 0) return today;

  const printOld = (citations: readonly ClusterForCsl[]) =>
    createPrint([citeInOldOrder(citations, action.clusters), ...citations], settings, printer);
  const old = await compare(printOld(document));
  // Some styles don't number works in the order of the text. Their old numbers can't be printed.
  const best = old.others.length < today.others.length ? old : today;
  if (best.others.length === 0) return best;

  // Citations that were copied from another document have the numbers of that document.
  const others = new Set(best.others.map(({ id }) => id));
  const apart = await compare(printOld(document.filter(({ id }) => others.has(id))), best.others);
  const copied = best.others.filter((one) => !apart.others.includes(one));
  const printBoth: Print = async (options) => {
    const [texts, copies] = [await best.print(options), await apart.print(options)];
    return new Map([...texts, ...copied.map(({ id }) => [id, copies.get(id)!] as const)]);
  };
  return { unread, printed: await printBoth(), print: printBoth };
}
