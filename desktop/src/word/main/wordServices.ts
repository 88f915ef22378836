import type { DocPub } from '@reflorium/shared';
import type { ConversionType } from '../../conversion/common/state';
import type { Result } from '../../errors/common/result';
import type { DocSettings } from '../../localSettings/common/getDefaultSettings';
import type { Citing } from './citing';
import type { RequestHandler } from './endpoint';
import type { PluginState } from './pluginState';

/** The native helper's answer to a command. */
export interface MacroResponse {
  message: string;
  details?: string;
}

/** Whether Word has done what a command asks for, although the helper has died over it. */
export type HasFollowed = () => Promise<boolean>;

/** What Word is to fetch: a record of texts, numbers, records and lists. */
export type Shuttle = Record<string, unknown>;

/** What has become of a citation. One that failed was not the user's wish. */
export type InsertEnd = 'sent' | 'cancelled' | 'missing style' | 'failed';

/** The citations and references of one open Word document. */
export interface DocProcessor {
  readonly docId: string;

  /** Puts the chosen references at the cursor. */
  addCluster(pubs: readonly DocPub[]): Promise<InsertEnd>;
  /** Drops what the current action has gathered. */
  resetState(): void;
  /** Formats all citations and the bibliography, and hands them to Word. */
  formatCitations(): Promise<Result<MacroResponse> | null>;
  sendShuttleToWord(shuttle: Shuttle): Promise<Result<MacroResponse>>;

  getDocSettings(): DocSettings;
  setDocSettings(settings: DocSettings): void;

  getDocumentPubById(id: string): DocPub | null;
  getAllPubData(): DocPub[];
  /** All references, as soon as Word has sent them. */
  getCompletePubData(): Promise<DocPub[]>;
  replacePubs(libraryId: string, pub: DocPub): void;
  /** Fails with `DocProcessorCancelledError` when the action was reset meanwhile. */
  searchDocument(query: string): Promise<{ docResults: DocPub[]; docPubs: DocPub[] }>;
  hasAnyClusters(): Promise<boolean>;
  hasCompleteClusters(): Promise<boolean>;

  changeOwnershipBulk(ownership: 'library' | 'local', keepLibraryVersion: boolean): Promise<void>;
  exportTo(format: 'bibtex' | 'ris'): Promise<{ formattedOutput: string; totalReferences: number }>;
  /** Gives the number of references that were moved. */
  moveTo(collections: { folders: string[]; labels: string[] }): Promise<number>;
  handleConversionSuccess(type: ConversionType): void;
  /** Library references that a sync has changed, for the next formatting. */
  setSyncUpdates(updates: readonly { id: string; updated: number }[]): void;
}

/** The processors of all documents that Word has named. */
export interface DocProcessors {
  /** Of the store's current document. */
  getCurrentDocProcessor(): DocProcessor;
  findCurrentDocProcessor(): DocProcessor | null;
  /** Of the document that Word named last. */
  getLastDocProcessor(): DocProcessor | null;
  getDocProcessor(docId: string): DocProcessor;
  getAllDocProcessors(): DocProcessor[];
  removeClosedDocProcessors(openDocIds: readonly string[]): Promise<void>;
}

/** The part of the program that talks to Word, as the rest sees it. */
export interface WordServices extends DocProcessors {
  /** The citation that the user makes, from the command to the insert. */
  citing: Citing;
  /** Runs a command of Word's template, after ending what Word does, or refuses it while Word formats. */
  handleCommandTrigger(command: string): void;
  getPluginState(): PluginState;
  updatePluginState(state: PluginState): void;
  /** Makes Word busy with a command after which it sends the document's citations to be formatted. */
  startFormatting(tellWord: (hasFollowed: HasFollowed) => Promise<Result<MacroResponse>>): Promise<void>;
  /** Forgets what was read from documents' files and has not been asked for. */
  clearParsedDocxCache(): void;
  /** Answers the requests of Word's template. */
  handleWordRequest: RequestHandler;
  /** Gives Word a command when those before it are done. Never rejects. */
  runWordMacro(command: string, hasFollowed?: HasFollowed): Promise<Result<MacroResponse>>;
  /** Has Word undo its last change of a document and save it. */
  undoAndSave(docId: string): void;
  restartWord(): Promise<void>;
  /** Tells Word that the program ends. */
  sayGoodbye(): void;
  stopHelper(): void;
}
