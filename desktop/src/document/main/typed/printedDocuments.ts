import type { Cluster } from '../../../cluster/main/Cluster';
import type { ClusterForCsl } from '../../../csl/common/types';
import { alignWords, findWords } from './alignWords';

/** The citations in Word, by id. */
type Clusters = ReadonlyMap<string, Cluster>;

/** A citation as the program has printed it at one time, with the text that Word then showed. */
type PrintedCitation = ClusterForCsl & { text: string };

/** How many printed documents to remember. An undo of more actions than this is rare. */
const mostDocuments = 20;

/**
 * Returns in how many words a citation differs from what it was then. If it is new or now cites other works, all words
 * differ.
 */
function countDifferences(now: Cluster, then: PrintedCitation | undefined): number {
  if (!then || !now.pubsMatchCitations(then.pubs)) return 100;
  if (now.text === then.text) return 0;
  const [words, wordsNow] = [findWords(then.text), findWords(now.text)];
  return words.length + wordsNow.length - 2 * alignWords(words, wordsNow).filter(Boolean).length;
}

/** The citations of one document, as the program has printed them at different times. */
export class PrintedDocuments {
  /** The printed citations by id, the latest ones last. */
  readonly #documents: ReadonlyMap<string, PrintedCitation>[] = [];

  /** Records that Word now shows these citations. */
  add(citations: readonly ClusterForCsl[], clusters: Clusters): void {
    this.#documents.push(
      new Map(citations.map((one) => [one.id, { ...one, text: clusters.get(one.id)?.text ?? '' }])),
    );
    if (this.#documents.length > mostDocuments) this.#documents.shift();
  }

  /**
   * Returns the citations as the program had printed them when it wrote the texts in Word. After an undo, this isn't the
   * latest document. Returns none if the program has printed nothing since its start.
   */
  find(clusters: Clusters): readonly ClusterForCsl[] {
    let found: readonly ClusterForCsl[] = [];
    let fewest = Number.POSITIVE_INFINITY;
    for (const document of this.#documents.toReversed()) {
      let differences = 0;
      for (const cluster of clusters.values()) {
        if (differences >= fewest) break;
        differences += countDifferences(cluster, document.get(cluster.clusterId));
      }
      if (differences < fewest) [fewest, found] = [differences, [...document.values()]];
    }
    return found;
  }
}
