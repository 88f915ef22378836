import { createElement, type XmlElement } from '../xmlTree';
import type { DocxFile } from './DocxFile';

/** Where a document has its citations. */
export type ClusterType = 'normal' | 'footnote' | 'endnote';
export type NoteKind = Exclude<ClusterType, 'normal'>;

export const noteKindOf = ({ name }: XmlElement): NoteKind =>
  name === 'w:endnoteReference' ? 'endnote' : 'footnote';

const raised = '<w:rPr><w:vertAlign w:val="superscript"/></w:rPr>';

/** The element of the note that a reference in the text stands for. */
export const findNote = (file: DocxFile, reference: XmlElement): XmlElement | undefined =>
  file
    .findPart(`${noteKindOf(reference)}s`)
    ?.elements.find((note) => note.attribute('w:id') === reference.attribute('w:id'));

/** Adds a note that holds nothing yet. `reference` is the run that stands for it in the text. */
export function createNote(file: DocxFile, kind: NoteKind): { note: XmlElement; reference: XmlElement } {
  const notes = file.ensurePart(`${kind}s`);
  const ids = notes.elements.map((note) => Number(note.attribute('w:id')));
  const id = Math.max(0, ...ids) + 1;
  const note = createElement(
    `<w:${kind} w:id="${id}"><w:p><w:r>${raised}<w:${kind}Ref/></w:r>` +
      `<w:r><w:t xml:space="preserve"> </w:t></w:r></w:p></w:${kind}>`,
  );
  notes.append(note);
  return { note, reference: createElement(`<w:r>${raised}<w:${kind}Reference w:id="${id}"/></w:r>`) };
}
