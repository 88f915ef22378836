import type { CiteOptions, DocPub } from '@reflorium/shared';

/** A citation field of a document: its references and how each is cited. */
export interface Cluster {
  /** One for each reference, in their order. */
  readonly citations: readonly CiteOptions[];
  /** The references, or "" until they are known. */
  readonly json: readonly DocPub[] | '';
  /** The field's data can't be read. */
  readonly isCorrupt: boolean;
  readonly shouldBeRemoved: boolean;
  /** Where the field lies in the document, in Word's own words. */
  getFieldPosition(): { start: string; end: string };
  /** Takes the references of the next field, which is to be removed then. Nothing happens when one is corrupt. */
  mergeWith(next: Cluster): void;
  /** Puts a reference in the place of the one with this library id, if there is one. */
  replacePub(sourceId: string, pub: DocPub): boolean;
}
