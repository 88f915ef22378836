import type { WireRecord } from '../wireXml';
import { createElement, type XmlElement } from '../xmlTree';
import {
  type BibliographyEntry,
  type BibliographyLayout,
  bibliographyParagraphs,
  createBibliography,
  isBibliography,
} from './bibliography';
import { type CitationCode, readCitationCode, writeCitationCode } from './citationCode';
import { DocxFile } from './DocxFile';
import { type ClusterType, createNote, findNote, type NoteKind, noteKindOf, sortIds } from './notes';
import { fieldRuns, type StyledText, styledRuns } from './runs';
import { type Field, type Mark, Story } from './Story';
import { readSettings, writeSettings } from './settings';

/** A place in the text or in a note, which keeps up with all that changes around it. */
export interface Place {
  story: Story;
  mark: Mark;
}

export interface FieldPlace {
  story: Story;
  field: Field;
}

/** A citation as it stands in the document. */
export interface Citation extends CitationCode, FieldPlace {
  /** The note that it stands in. */
  note: Note | undefined;
  /** What a reader sees. */
  text: string;
  /** Its start and end. No two places of a document have the same numbers, wherever they lie. */
  position: readonly [start: number, end: number];
  /** Where one comes upon it while reading the text: a note is read where the text refers to it. */
  met: number;
}

export interface Note {
  kind: NoteKind;
  number: number;
  story: Story;
  /** Where the text refers to it. */
  position: number;
  /** What is added to positions in the note to tell them from all others. */
  offset: number;
}

/** Whether somebody has written more than blanks. */
const hasText = (text: string) => /[\p{L}\p{N}\p{P}]/u.test(text);

/** What holds text, the last one first. */
const lastBlocks = (body: XmlElement) =>
  body.elements.filter(({ name }) => /^w:(p|tbl|sdt)$/.test(name)).reverse();

/** A .docx file as the template works on it. All else in the file stays as it is. */
export class WordDocument {
  readonly file: DocxFile;
  readonly body: Story;
  readonly #notes = new Map<string, Story>();

  constructor(archive: Uint8Array) {
    this.file = new DocxFile(archive);
    this.body = new Story(this.#findBody());
    this.#endWithParagraph();
  }

  #findBody(): XmlElement {
    const body = this.file.document.find('w:body');
    if (!body) throw new Error('The document has no body');
    return body;
  }

  /** As in Word one can always write below the text: below the bibliography too, and where there is nothing yet. */
  #endWithParagraph(): void {
    const [last] = lastBlocks(this.body.root);
    if (!last || isBibliography(last)) this.body.appendBlock(createElement('<w:p></w:p>'));
  }

  /** A place that moves along until it is released. */
  placeAt(story: Story, position: number): Place {
    const mark = { position };
    story.marks.add(mark);
    return { story, mark };
  }

  release({ story, mark }: Place): void {
    story.marks.delete(mark);
  }

  get notes(): Note[] {
    const counts = { footnote: 0, endnote: 0 };
    let end = this.body.length;
    return this.body.notes.flatMap(({ position, element }) => {
      const root = findNote(this.file, element);
      if (!root) return [];
      const kind = noteKindOf(element);
      const story = this.#storyOf(root);
      const offset = end + 1;
      end = offset + story.length;
      return { kind, number: ++counts[kind], story, position, offset };
    });
  }

  #storyOf(note: XmlElement): Story {
    const name = `${note.name} ${note.attribute('w:id')}`;
    const story = this.#notes.get(name) ?? new Story(note);
    story.reload(note);
    this.#notes.set(name, story);
    return story;
  }

  /** The text, and that of each note. */
  get stories(): Story[] {
    return [this.body, ...this.notes.map(({ story }) => story)];
  }

  /** What a reader sees of the text, with the bibliography and without the notes and the empty line at the end. */
  get text(): string {
    const [last, before] = lastBlocks(this.body.root);
    const isOpenEnd =
      before && isBibliography(before) && this.body.extentOf(last!).start === this.body.length - 1;
    return this.body.text.replace(isOpenEnd ? /\n\n$/ : /\n$/, '');
  }

  get noteTexts(): string[] {
    return this.notes.map(({ story }) => story.text.trim());
  }

  /** The program's citations, in the order in which one reads them. */
  get citations(): Citation[] {
    const read = (story: Story, note?: Note): Citation[] =>
      story.fields.flatMap((field) => {
        const code = readCitationCode(field.code);
        if (!code) return [];
        const text = story.textBetween(field.resultStart, field.resultEnd);
        const { offset = 0, position: met = field.start } = note ?? {};
        const position = [field.start + offset, field.end + offset] as const;
        // Written out, since spread objects take ten times as long, and each letter that is typed asks for all citations.
        const { clusterId, corrupt, metadata, data } = code;
        return [{ clusterId, corrupt, metadata, data, story, field, note, text, position, met }];
      });
    const inNotes = this.notes.flatMap((note) => read(note.story, note));
    return [...read(this.body), ...inNotes].sort((a, b) => a.met - b.met);
  }

  /** Where a citation would come among the others that were inserted at a place. */
  locate({ story, mark: { position } }: Place, type: ClusterType) {
    const notes = this.notes;
    const holder = notes.find((note) => note.story === story);
    const { offset = 0, position: met = position } = holder ?? {};
    const before = this.citations.filter(
      (one) => one.met < met || (one.story === story && one.field.start < position),
    ).length;
    const notesBefore = notes.filter((note) => note.kind === type && note.position < position).length;
    const note = holder?.number ?? (type === 'normal' ? 0 : notesBefore + 1);
    return { before, note, position: position + offset };
  }

  get settings(): WireRecord | undefined {
    return readSettings(this.file);
  }

  set settings(settings: WireRecord | undefined) {
    if (settings) writeSettings(this.file, settings);
  }

  takeSnapshot(): ReadonlyMap<string, string> {
    return this.file.takeSnapshot();
  }

  restore(snapshot: ReadonlyMap<string, string>): void {
    this.file.restore(snapshot);
    this.body.reload(this.#findBody());
  }

  /** Puts an empty note into the text. */
  insertNote(position: number, kind: NoteKind): Story {
    const { note, reference } = createNote(this.file, kind);
    this.body.insertRuns(position, reference);
    return this.#storyOf(note);
  }

  /** Puts a citation where a place is, in a note of its own if the document has its citations there. */
  insertCitation(place: Place, code: CitationCode, shown: StyledText, type: ClusterType): void {
    let { story } = place;
    let { position } = place.mark;
    if (type !== 'normal' && story === this.body) {
      story = this.insertNote(position, type);
      position = story.length - 1;
    }
    const properties = story.propertiesAt(position);
    const result = styledRuns(shown, properties);
    story.insertRuns(position, ...fieldRuns(writeCitationCode(code), result, properties));
  }

  /** Writes what has changed of a citation. Whoever changes several begins with the last one. */
  updateCitation({ story, field }: FieldPlace, shown: StyledText, code?: CitationCode): void {
    const properties = story.propertiesAt(field.start + 1);
    story.delete(field.resultStart, field.resultEnd);
    story.insertRuns(field.resultStart, ...styledRuns(shown, properties));
    if (code) this.writeCode({ story, field }, code);
  }

  writeCode(citation: FieldPlace, code: CitationCode): void {
    this.writeInstruction(citation, writeCitationCode(code));
  }

  writeInstruction({ story, field }: FieldPlace, code: string): void {
    const start = field.start + 1;
    story.delete(start, start + field.code.length);
    story.insertRuns(start, instructionRun(code, story.propertiesAt(start)));
  }

  /** Takes a citation out, and its note too when nothing else stands there. */
  removeCitation({ story, field, note }: Citation): void {
    story.delete(field.start, field.end);
    if (note && !hasText(story.text)) this.#removeNote(note);
  }

  #removeNote({ story, position }: Note): void {
    story.root.remove();
    this.body.delete(position, position + 1);
  }

  /**
   * Deletes as a user does: a field of which only one end or no letter would stay goes as a whole, and notes go with their
   * numbers.
   */
  deleteBetween(story: Story, from: number, to: number): void {
    let [start, end] = [from, to];
    for (const field of story.fields) {
      const ends = [field.start, field.end - 1].filter((mark) => mark >= start && mark < end).length;
      const isEmptied = start <= field.resultStart && field.resultEnd <= end;
      if (ends === 1 || isEmptied) [start, end] = [Math.min(start, field.start), Math.max(end, field.end)];
    }
    const notes = story === this.body ? this.notes : [];
    for (const { position, story: note } of notes) {
      if (position >= start && position < end) note.root.remove();
    }
    story.delete(start, end);
  }

  get bibliography(): string[] {
    const holder = this.findBibliography()?.find('w:sdtContent');
    if (!holder) return [];
    const entries = holder.elements.map((paragraph) =>
      new Story(createElement(`<a>${paragraph}</a>`)).text.trim(),
    );
    return entries.filter((text) => text !== '');
  }

  findBibliography(): XmlElement | undefined {
    return this.body.root.elements.find(isBibliography);
  }

  /** The bibliography, if a place lies in it. */
  bibliographyAt({ story, mark }: Place): XmlElement | undefined {
    const block = story === this.body ? story.blockAt(mark.position) : undefined;
    return block && isBibliography(block) ? block : undefined;
  }

  /** Writes the bibliography where it stands, or below the text when there is none yet. */
  writeBibliography(entries: readonly BibliographyEntry[], layout: BibliographyLayout | undefined): void {
    let bibliography = this.findBibliography();
    if (!bibliography) {
      if (entries.length === 0) return;
      bibliography = createBibliography();
      this.body.appendBlock(bibliography);
    }
    const holder = bibliography.find('w:sdtContent')!;
    const paragraphs = bibliographyParagraphs(entries, layout);
    this.body.replaceElements(holder, 0, holder.children.length, ...paragraphs);
    this.#endWithParagraph();
  }

  /** Moves the citations from the text to notes of their own, or back. */
  moveCitations(type: ClusterType): void {
    for (const citation of this.citations.reverse()) {
      const { story, field, note, text } = citation;
      if ((note?.kind ?? 'normal') === type) continue;
      // A note in which the user has written something too stays as it is.
      if (note && hasText(story.textBetween(0, field.start) + story.textBetween(field.end, story.length)))
        continue;
      if (note) this.#removeNote(note);
      else story.delete(field.start, field.end);
      const place = this.placeAt(this.body, note ? note.position : field.start);
      this.insertCitation(place, citation, { text, styles: [] }, type);
      this.release(place);
    }
  }

  pack(): Uint8Array {
    const putBack = sortIds(
      this.file,
      this.body.notes.map(({ element }) => element),
    );
    try {
      return this.file.pack();
    } finally {
      putBack();
    }
  }
}

function instructionRun(code: string, properties: string): XmlElement {
  return fieldRuns(code, [], properties)[1]!;
}
