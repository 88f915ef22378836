import type { StyleName } from '../docx/runs';
import type { ConversionType } from '../template/shuttle';

export interface SpanView {
  /** Where its first letter is, counted from the start of the paragraph. */
  offset: number;
  text: string;
  styles: readonly StyleName[];
  /** Which citation it belongs to. */
  citation?: number | undefined;
  /** The program could not read that citation. */
  isCorrupt?: boolean | undefined;
  isNoteNumber?: boolean | undefined;
}

export interface ParagraphView {
  /** The position of its first character. */
  start: number;
  kind: 'text' | 'heading' | 'entry';
  spans: readonly SpanView[];
}

export interface StoryView {
  /** The number of the note, or 0 for the document's own text, which comes first. */
  number: number;
  paragraphs: readonly ParagraphView[];
}

/** All that the window shows. */
export interface WindowView {
  /** Rises with each view that is made. Two may arrive in the wrong order. */
  number: number;
  documents: readonly {
    name: string;
    isFront: boolean;
    isTouched: boolean;
    hasFile: boolean;
    isExample: boolean;
  }[];
  stories: readonly StoryView[];
  cursor: { story: number; position: number };
  /** Whether Word has the template, with its commands. */
  hasTemplate: boolean;
  /** Whether the template's commands can be given. */
  canCommand: boolean;
  /** Whether somebody can ask the user for files. Else the page does. */
  hasFileDialogs: boolean;
  /** What Word tells its user. */
  message: string;
  /** How often Word has been called to the front. */
  focused: number;
}

/** What the user does. */
export type Act =
  | { type: 'click'; story: number; position: number; isOnCitation: boolean }
  | { type: 'move'; by: -1 | 1 }
  | { type: 'write'; text: string }
  | { type: 'delete'; by: -1 | 1 }
  | { type: 'undo' }
  | { type: 'save'; path?: string }
  | { type: 'command'; command: string }
  | { type: 'switch'; document: number }
  | { type: 'convert'; conversion: ConversionType }
  | { type: 'open'; path?: string }
  | { type: 'new' }
  | { type: 'close' };

/** What the page sends: also that Word has all that was typed before it asked. */
export type Sent = Act | { type: 'typed' };
