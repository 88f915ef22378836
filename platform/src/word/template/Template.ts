import { readFieldData } from '../docx/citationCode';
import { newClusterId } from '../docx/createDocx';
import type { ClusterType } from '../docx/notes';
import type { OpenDocument } from '../docx/OpenDocument';
import type { StyledText } from '../docx/runs';
import type { Citation, Place } from '../docx/WordDocument';
import type { WireRecord, WireValue } from '../wireXml';
import type { XmlElement } from '../xmlTree';
import { WireFault } from './rules';
import {
  type ClusterEntry,
  type Formatting,
  readShuttle,
  type Shuttle,
  type Styles,
  type Unformatted,
} from './shuttle';

/** What the template needs of the Word that it runs in. */
export interface Host {
  readonly documents: readonly OpenDocument[];
  readonly front: OpenDocument | undefined;
  /** Sends a request, of which the last field says what it is. Gives the answer's root, or nothing when it is empty. */
  post(request: WireRecord): Promise<XmlElement | undefined>;
  /** Does what a test has planned for this moment. */
  reach(step: string): Promise<void>;
  /** How often Word has come to the front. */
  focused: number;
  /** What the template has logged. */
  readonly log: readonly string[];
}

/** How many citations go into one part of a list. */
const partLength = 100;
/** How many letters of references go into one request, and how many of one citation. */
const dataLength = 200_000;
const pieceLength = 60_000;

const noSettings = {
  styleId: '',
  styleLabel: '',
  styleFile: 'not_set',
  styleLocale: '',
  includeDoi: '',
  clusterType: '',
};

const offsetsOf = (offsets: string) => offsets.split(',').map(Number) as [number, number];
const styledText = (text: string, styles: Styles | undefined, place: string): StyledText => ({
  text,
  styles: (styles?.styleEntry ?? []).map(({ style, offsets }) => {
    const [start, end] = offsetsOf(offsets);
    if (start >= end || end > text.length) {
      throw new WireFault(`${place}: ${style} ${offsets} lies outside of "${text}"`);
    }
    return { style, start, end };
  }),
});

type ListPurpose = 'addOrEdit' | 'openDocSettings' | 'reformat';

/** The macros that run within Word. */
export class Template {
  readonly #host: Host;
  /** The document that the program knows the citations of. */
  #document: OpenDocument | undefined;
  /** The citation that the program is to write, and where. */
  #insertion: { id: string; place: Place } | undefined;
  /** The citations that the program was told of last. */
  #listed = new Set<string>();
  /** Whether the template's commands can be given. */
  busy: 'no' | 'sending' | 'formatting' = 'no';

  constructor(host: Host) {
    this.#host = host;
  }

  /** What each command of the program does, for those that need an open document. */
  readonly macros: Readonly<Record<string, (document: OpenDocument) => Promise<void>>> = {
    AddOrEditCitation: (document) => this.#addOrEdit(document),
    OpenCitationStyleSettings: (document) => this.#openSettings(document, 'citation-style-settings'),
    OpenDocSettings: (document) => this.#openSettings(document, 'document-settings'),
    ReformatCitations: (document) => this.#sendList(document, 'reformat', true),
    Shuttle: () => this.#fetchShuttle(),
    EndUserAction: () => this.#end('endUserAction'),
    CancelAction: async () => {
      this.#dropInsertion();
      await this.#end('cancelAction');
    },
    DisableControlsFormatting: async () => {
      this.busy = 'formatting';
    },
    UndoAndSave: async (document) => {
      document.undo();
      if (document.path !== '') document.save();
    },
  };

  /** Commands that Word follows without a document too. */
  readonly notices: Readonly<Record<string, () => Promise<void>>> = {
    SendPing: () => this.ping(),
    StartedElectron: async () => {
      await this.#host.post({ requestPID: '' });
      await this.announceDocuments();
      for (const document of this.#host.documents) await this.announceFile(document);
    },
    ClosingElectron: async () => {},
    Focus: async () => {
      this.#host.focused++;
    },
    SendLogs: async () => {
      const wordLogs = this.#host.log.join('\r');
      await this.#host.post({ wordLogsStart: '1', wordLogsEnd: '1', wordLogs });
    },
  };

  async ping(): Promise<void> {
    const { front } = this.#host;
    await this.#host.post({ ping: { docId: front?.id ?? '', documentOpen: front ? 'True' : 'False' } });
  }

  async announceDocuments(): Promise<void> {
    const openDocIds = this.#host.documents.map(({ id }) => id).join(',');
    await this.#host.post({ documentChange: { openDocIds } });
    if (this.#host.front) await this.ping();
  }

  /** The program reads the file itself, which is faster than to ask for each citation. */
  async announceFile({ id: docId, path: filePath, touched }: OpenDocument): Promise<void> {
    if (filePath === '') return;
    await this.#host.post({ docId, readDocxFile: { filePath, fileTouched: touched ? 'True' : 'False' } });
  }

  #settingsOf(document: OpenDocument): WireRecord {
    return { filePath: document.path, ...noSettings, ...document.settings };
  }

  #dropInsertion(): void {
    if (this.#insertion) this.#document?.release(this.#insertion.place);
    this.#insertion = undefined;
  }

  async #end(endedActionName: string): Promise<void> {
    this.busy = 'no';
    await this.#host.post({ endedActionName, updatePluginState: 'INACTIVE' });
  }

  async #addOrEdit(document: OpenDocument): Promise<void> {
    this.#dropInsertion();
    this.#document = document;
    this.busy = 'sending';
    giveCopiesOwnIds(document);
    const citation = document.citationAtCursor;
    if (!citation) {
      const { story, mark } = document.cursor;
      this.#insertion = { id: newClusterId(), place: document.placeAt(story, mark.position) };
    }
    const requestCluster: WireRecord = citation
      ? { editCluster: citation.clusterId, rfCluster: { ...describe(citation), json: citation.data } }
      : { insertCluster: '' };
    await this.#host.post({ docId: document.id, docSettings: this.#settingsOf(document), requestCluster });
    await this.#sendList(document, 'addOrEdit');
  }

  async #openSettings(document: OpenDocument, openDocSettings: string): Promise<void> {
    this.#document = document;
    this.busy = 'sending';
    await this.#host.post({ docId: document.id, docSettings: this.#settingsOf(document), openDocSettings });
    await this.#sendList(document, 'openDocSettings');
  }

  async #sendList(document: OpenDocument, purpose: ListPurpose, withSettings = false): Promise<void> {
    if (this.#document !== document) this.#dropInsertion();
    this.#document = document;
    giveCopiesOwnIds(document);
    const records = this.#listCitations(document, purpose);
    this.#listed = new Set(records.map(({ clusterId }) => String(clusterId)));
    const parts = Math.max(1, Math.ceil(records.length / partLength));
    for (let part = 0; part < parts; part++) {
      const rfCluster = records.slice(part * partLength, (part + 1) * partLength);
      await this.#host.post({
        docId: document.id,
        docSettings: withSettings && part === 0 ? this.#settingsOf(document) : undefined,
        sendClusters: {
          purpose,
          partialListStart: part === 0 ? '1' : undefined,
          partialListEnd: part === parts - 1 ? '1' : undefined,
          citationsList: { rfCluster },
        },
      });
    }
  }

  /** All citations as one reads them, the one that is being inserted too. */
  #listCitations(document: OpenDocument, purpose: ListPurpose): WireRecord[] {
    const { citations } = document;
    if (purpose !== 'addOrEdit' || !this.#insertion) return citations.map((one) => describe(one));
    const { id, place } = this.#insertion;
    const type = (document.settings?.clusterType ?? 'normal') as ClusterType;
    const { before, note, position } = document.locate(place, type);
    const insertion = {
      clusterId: 'new-cluster',
      fieldPosition: `${position},${position}`,
      futureClusterId: id,
      metadata: '',
      note_index: String(note),
      text: '',
    };
    const getsNote = type !== 'normal' && place.story === document.body;
    return [
      ...citations.slice(0, before).map((one) => describe(one)),
      insertion,
      // The notes behind a new one count one more.
      ...citations.slice(before).map((one) => describe(one, getsNote ? 1 : 0)),
    ];
  }

  async #fetchShuttle(): Promise<void> {
    const { documents, front } = this.#host;
    const document = documents.find((one) => one === this.#document) ?? front;
    if (!document) return;
    const root = await this.#host.post({ docId: document.id, requestShuttle: '' });
    if (!root) throw new WireFault('There is no shuttle');
    const { docId, root: shuttle } = readShuttle(root);
    if (docId !== document.id) throw new WireFault(`The shuttle is for ${docId}`);
    await this.#host.reach(shuttle.kind);
    await this.#follow(document, shuttle);
  }

  async #follow(document: OpenDocument, shuttle: Shuttle): Promise<void> {
    switch (shuttle.kind) {
      case 'requestData':
        return this.#sendData(document, shuttle.requestData);
      case 'requestDataPartial': {
        const { clusterId, startPosition, forConversion } = shuttle.requestDataPartial;
        const citation = document.citations.find((one) => one.clusterId === clusterId);
        return citation && this.#sendPiece(document, citation, Number(startPosition), forConversion);
      }
      case 'updateSettings':
        return this.#updateSettings(document, shuttle.docSettings);
      case 'sendFormatting': {
        if (shuttle.form === 'links') break;
        if (shuttle.form === 'formatted') this.#writeFormatting(document, shuttle);
        else this.#writeUnformatted(document, shuttle);
        return this.#end('sendFormatting');
      }
      default:
    }
    throw new WireFault(`Word can't follow "${shuttle.kind}" yet`);
  }

  async #sendData(
    document: OpenDocument,
    { clusterIds, forConversion }: { clusterIds: readonly string[]; forConversion: boolean },
  ): Promise<void> {
    const byId = new Map(document.citations.map((one) => [one.clusterId, one]));
    const wanted = clusterIds.flatMap((id) => byId.get(id) ?? []);
    const [first] = wanted;
    if (first && first.data.length > pieceLength) return this.#sendPiece(document, first, 1, forConversion);
    let length = 0;
    const rfCluster = wanted
      .filter(({ data }) => {
        length += data.length;
        return data.length <= pieceLength && length <= dataLength;
      })
      .map(({ clusterId, data: json }) => ({ clusterId, json }));
    await this.#host.post({ docId: document.id, sendData: { rfCluster } });
  }

  async #sendPiece(
    { id: docId }: OpenDocument,
    { clusterId, data }: Citation,
    start: number,
    forConversion: boolean,
  ): Promise<void> {
    const next = start + pieceLength;
    const sendDataPartial = {
      clusterId,
      firstPart: start === 1 ? '1' : '0',
      forConversion: forConversion ? '1' : '0',
      nextPartStartPosition: next > data.length ? '0' : String(next),
      partialData: data.slice(start - 1, next - 1),
    };
    await this.#host.post({ docId, sendDataPartial });
  }

  async #updateSettings(document: OpenDocument, settings: Formatting['docSettings']): Promise<void> {
    document.beginStep();
    const before = document.settings?.clusterType ?? 'normal';
    document.settings = asText(settings);
    if (before !== settings.clusterType && document.citations.length > 0) {
      document.moveCitations(settings.clusterType);
      return this.#sendList(document, 'reformat', true);
    }
    return this.#end('updateSettings');
  }

  /** Refuses what the program can't mean: a citation that is not there, or one left out. */
  #check(
    document: OpenDocument,
    entries: readonly ClusterEntry[],
    others: readonly string[],
    whole: boolean,
  ): void {
    const present = new Set(document.citations.map(({ clusterId }) => clusterId));
    const named = new Set(others);
    for (const entry of entries) {
      const { clusterId, kind } = entry;
      const place = `Citation ${clusterId}`;
      if (named.has(clusterId)) throw new WireFault(`${place} is named twice`);
      named.add(clusterId);
      const isNew = clusterId === this.#insertion?.id;
      if ((kind === 'add') !== isNew)
        throw new WireFault(`${place} is ${isNew ? 'new' : 'not new'}, but comes as "${kind}"`);
      if (kind !== 'updateText') checkReferences(entry, place);
    }
    for (const id of named) {
      if (!present.has(id) && !this.#listed.has(id) && id !== this.#insertion?.id) {
        throw new WireFault(`The document has never had a citation ${id}`);
      }
    }
    const left = whole ? [...present].filter((id) => this.#listed.has(id) && !named.has(id)) : [];
    if (left.length > 0) throw new WireFault(`The formatting leaves out ${left.join(', ')}`);
  }

  #writeFormatting(document: OpenDocument, formatting: Formatting): void {
    const { corruptClusterIds: corrupt = [], removedClusterIds: removed = [] } = formatting;
    const entries = formatting.rfClusters.rfCluster;
    this.#check(document, entries, [...corrupt, ...removed], true);
    document.beginStep();
    this.#writeEntries(document, entries, formatting.docSettings);
    for (const citation of document.citations.reverse()) {
      if (corrupt.includes(citation.clusterId)) document.writeCode(citation, { ...citation, corrupt: '1' });
      if (removed.includes(citation.clusterId)) document.removeCitation(citation);
    }
    const { metadata, entries: texts } = formatting.rfBibliography;
    const bibliography = texts.text.map(({ string, styles, ...rest }, index) => ({
      ...styledText(string, styles, `Entry ${index + 1} of the bibliography`),
      ...rest,
    }));
    const hangingindent = Boolean(metadata?.hangingindent);
    document.writeBibliography(bibliography, metadata && { ...metadata, hangingindent });
    // A citation next to it has taken its references.
    if (this.#insertion && removed.includes(this.#insertion.id)) this.#dropInsertion();
    document.leaveField();
  }

  #writeUnformatted(document: OpenDocument, { rfClusters, docSettings }: Unformatted): void {
    this.#check(document, [rfClusters.rfCluster], [], false);
    document.beginStep();
    this.#writeEntries(document, [rfClusters.rfCluster], docSettings);
    document.leaveField();
  }

  #writeEntries(
    document: OpenDocument,
    entries: readonly ClusterEntry[],
    settings: Formatting['docSettings'],
  ): void {
    const byId = new Map(entries.map((entry) => [entry.clusterId, entry]));
    for (const citation of document.citations.reverse()) {
      const entry = byId.get(citation.clusterId);
      if (!entry) continue;
      const shown = styledText(entry.text, entry.styles, `Citation ${entry.clusterId}`);
      document.updateCitation(citation, shown, entry.kind === 'updateText' ? undefined : codeOf(entry));
    }
    const added = entries.find(({ kind }) => kind === 'add');
    if (added && added.kind === 'add' && this.#insertion) {
      const shown = styledText(added.text, added.styles, `Citation ${added.clusterId}`);
      document.insertCitation(this.#insertion.place, codeOf(added), shown, settings.clusterType);
      this.#dropInsertion();
    }
    document.settings = asText(settings);
  }
}

const asText = (settings: Formatting['docSettings']): WireRecord => ({ ...settings });

type FullEntry = Exclude<ClusterEntry, { kind: 'updateText' }>;

const codeOf = ({ clusterId, json, metadata }: FullEntry) => ({
  clusterId,
  data: json,
  metadata: metadata as WireValue,
});

function checkReferences({ json, metadata }: FullEntry, place: string): void {
  const references = readFieldData(json);
  const ids = references.map(({ _id }) => _id).join(' ');
  const cited = metadata.citation.map(({ id }) => id).join(' ');
  if (ids !== cited) throw new WireFault(`${place} cites ${cited}, but keeps ${ids}`);
  if (references.some((one) => 'id_list' in one)) throw new WireFault(`${place} keeps an id_list`);
}

/** A pasted citation still has the id of the one that it was copied from. */
function giveCopiesOwnIds(document: OpenDocument): void {
  const met = new Set<string>();
  const copies = document.citations.filter(({ clusterId }) => {
    const isCopy = met.has(clusterId);
    met.add(clusterId);
    return isCopy;
  });
  for (const copy of copies.reverse()) document.writeCode(copy, { ...copy, clusterId: newClusterId() });
}

function describe({ clusterId, position, corrupt, metadata, note, text }: Citation, further = 0): WireRecord {
  return {
    clusterId,
    fieldPosition: position.join(','),
    metadata: corrupt === undefined ? metadata : { corruptCitation: '' },
    note_index: String(note ? note.number + further : 0),
    text,
  };
}
