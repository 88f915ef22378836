import type { DocPub } from '@reflorium/shared';
import type { Cluster } from '../../cluster/main/Cluster';
import type { WordText } from '../../csl/main/convertCslOutput';
import { hasTypedWords, type Printable } from './typedWords';

/** Word may give blanks back as other ones. */
const signsOf = (text: string) => text.replace(/[\s\p{C}]/gu, '');

interface WordField {
  /** The references with their options. */
  data: readonly DocPub[];
  /** The last text that a formatting has given. */
  last?: WordText;
  /** All texts that may stand there without the user having typed. */
  known: ReadonlySet<string>;
}

/** What Word shows of a citation: the program's last text, an earlier one, as after an undo, or words of the user. */
export type Shown = 'last' | 'earlier' | 'own words';

/** What Word holds of a document's citations, as far as the program has read or written it. It outlives all actions. */
export class WordFields {
  readonly #fields = new Map<string, WordField>();

  #change(clusterId: string, changes: Partial<WordField>): void {
    this.#fields.set(clusterId, { data: [], known: new Set(), ...this.#fields.get(clusterId), ...changes });
  }

  #addKnown(clusterId: string, text: string): void {
    const known = this.#fields.get(clusterId)?.known ?? [];
    this.#change(clusterId, { known: new Set([...known, signsOf(text)]) });
  }

  setData = (clusterId: string, data: readonly DocPub[]) => this.#change(clusterId, { data });
  getData = (clusterId: string) => this.#fields.get(clusterId)?.data ?? [];

  /** Word has taken this text. A placeholder stands there until the next formatting. */
  setText(clusterId: string, text: WordText, isPlaceholder = false): void {
    this.#addKnown(clusterId, text.string);
    this.#change(clusterId, { last: isPlaceholder ? undefined : text });
  }

  /** Nobody knows yet what the program has written there: others have, or an earlier run. */
  isStrange = (clusterId: string): boolean => {
    const { data = [], known } = this.#fields.get(clusterId) ?? {};
    return data.length > 0 && !known?.size;
  };

  /** Takes in a strange citation, which reads `own` by its data, and `placeholder` before it is formatted. */
  learnText(
    { clusterId, text }: Pick<Cluster, 'clusterId' | 'text'>,
    own: WordText,
    placeholder: string,
    getPrintable: () => Printable,
  ): void {
    const signs = signsOf(text);
    const isOurs =
      [own.string, placeholder].some((one) => signsOf(one) === signs) ||
      // Copied from another citation.
      [...this.#fields.values()].some(({ known }) => known.has(signs)) ||
      !hasTypedWords(text, own.string, getPrintable());
    this.setText(clusterId, own);
    if (isOurs) this.#addKnown(clusterId, text);
  }

  isLast = (clusterId: string, text: WordText): boolean =>
    JSON.stringify(this.#fields.get(clusterId)?.last) === JSON.stringify(text);

  look({ clusterId, text }: Pick<Cluster, 'clusterId' | 'text'>): Shown {
    const { last, known } = this.#fields.get(clusterId) ?? {};
    const signs = signsOf(text);
    if (last && signs === signsOf(last.string)) return 'last';
    return known?.has(signs) ? 'earlier' : 'own words';
  }
}
