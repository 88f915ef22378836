import type { DocPub } from '@reflorium/shared';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { clearClusterAction } from '../../cluster/common/actions';
import { Cluster } from '../../cluster/main/Cluster';
import { makeClusterPubsUnique } from '../../cluster/main/makeClusterPubsUnique';
import {
  buildClusterUpdate,
  buildRequestDataPartialShuttle,
  buildRequestDataShuttle,
  buildUnformattedClusterShuttle,
} from '../../cluster/main/shuttles';
import { getConversion } from '../../conversion/common/selectors';
import { createCitationConverter } from '../../conversion/main/createCitationConverter';
import { describeEndNoteText } from '../../conversion/main/endNoteCitations';
import type { WordText } from '../../csl/main/convertCslOutput';
import { setDocSettingsAction } from '../../docSettings/common/actions';
import { DocProcessorCancelledError, DocProcessorError } from '../../errors/common/namedErrors';
import { fail } from '../../errors/common/result';
import { withoutPrivateNote } from '../../library/main/pickWork';
import type { DocSettings } from '../../localSettings/common/getDefaultSettings';
import { getAutoUpdateBibliography, getDefaultCitationStyle } from '../../localSettings/common/selectors';
import { logger } from '../../logger/common/logger';
import { unexpectedError } from '../../messages/common/unexpectedError';
import { addNotificationAction } from '../../notifications/common/actions';
import { showModalAction } from '../../window/common/actions';
import { wordCommands } from '../../word/common/wordCommands';
import type { Shuttle } from '../../word/common/wordConnection';
import type { ClusterRecord } from '../../word/common/wordRequest';
import { showNotFetched } from '../../word/main/reports';
import { createConversionGate } from './conversionGate';
import { createCitedWorks } from './createCitedWorks';
import { createHandover, type KeptShuttle } from './createHandover';
import { type ActionHost, DocumentAction } from './documentAction';
import { DocumentReferences } from './documentReferences';
import type { DocumentServices } from './documentServices';
import {
  chooseSettings,
  createFormatter,
  type FieldWriting,
  formatDocument,
  MissingStyleError,
} from './formatDocument';
import { formatPlaceholderCluster } from './formatPlaceholderCluster';
import { type GoogleDocsError, getGoogleDocsLinks, takeOverStyle } from './googleDocsLinks';
import { learnTexts } from './learnTexts';
import { createWholeDocument } from './wholeDocument';
import { WordFields } from './wordFields';

/** What has become of a citation. One that failed was not the user's wish. */
export type InsertEnd = 'sent' | 'cancelled' | 'missing style' | 'failed';

/** How a run ended. After a missing style it goes on when the user has chosen another. */
type Outcome<Value> = { end: 'sent'; value: Value } | { end: Exclude<InsertEnd, 'sent'> };

/** One open document: its settings, its references, and the action that the user has under way in it. */
export function createDocProcessor(docId: string, services: DocumentServices) {
  const { store, word } = services;
  const { dispatch, getState } = store;
  const references = new DocumentReferences();
  const fields = new WordFields();
  const formatter = createFormatter(docId, services);
  const gate = createConversionGate(docId, store);

  let docSettings: DocSettings = { ...getDefaultCitationStyle(getState()), docId };
  /** What the document had before a conversion brought other settings, until it is formatted with them. */
  let ownSettings: DocSettings | undefined;
  let action: DocumentAction | undefined;
  const works = createCitedWorks(references, () => action?.clusters.values() ?? [], services);
  const handover = createHandover(word);
  let docxRead = false;
  /** The thread that formats has begun with the document. */
  let isPrepared = false;
  let learning: Promise<void> = Promise.resolve();

  const log = (message: string) => logger.log.info(`[DOC ${docId}] ${message}`);

  function ask(question: KeptShuttle): void {
    const current = action;
    handover.ask(question, () => current !== undefined && isCurrent(current)).catch(logToBugsnag);
  }

  const host: ActionHost = {
    references,
    fields,
    scanned: new Map(),
    toDocPub: services.docPubs.toDocPub,
    findDuplicates: services.duplicateFinder.findDuplicates,
    createConverter: () => createCitationConverter(services.docPubs.markAsLibraryPub),
    async convertLinks(links, converter) {
      const current = action;
      const apiKey = services.getApiKey();
      const result = await converter.convertLinks(links, async (keys) =>
        apiKey ? services.googleDocs.convertWordCitations(apiKey, keys) : fail({ isOffline: false }),
      );
      if (!current || !isCurrent(current)) return null;
      if (result.type === 'error') {
        showGoogleDocsConvertError('FROM_GOOGLE_DOCS', result.error.isOffline ? 'offline' : undefined);
        return null;
      }
      const { fields, style } = result.value;
      adoptForeignSettings(await takeOverStyle(docSettings, style, services.styleStore.findStyle));
      return fields;
    },
    requestData: (clusterIds, forConversion, noteTaken) =>
      ask({ shuttle: buildRequestDataShuttle({ clusterIds, forConversion }), noteTaken }),
    requestPiece: (piece) => ask({ shuttle: buildRequestDataPartialShuttle(piece) }),
    reportSilence: services.handleSilence,
    log: (message) => logger.log.error(message),
    deduplicatePubs: works.deduplicatePubs,
  };

  /** Ends the current action. The dialog's citation and search go with it, unless they belong to the next one. */
  function resetState({ keepDialog = false } = {}): void {
    log('Resetting state');
    const ended = action;
    action = undefined;
    ended?.end();
    if (ended?.isFormatting) word.updatePluginState('INACTIVE');
    if (!keepDialog) dispatch(clearClusterAction());
    dispatch(setDocSettingsAction(docSettings));
  }

  function startNewAction({ keepDialog = false, currentClusterId = '' } = {}): DocumentAction {
    resetState({ keepDialog });
    action = new DocumentAction(host, currentClusterId);
    return action;
  }

  /** The texts of the citations whose fields can't be read, or of which a conversion could not take over every work. */
  const getTexts = (which: 'isCorrupt' | 'isPartial') =>
    [...(action?.clusters.values() ?? [])].flatMap((cluster) => (cluster[which] ? cluster.text : []));

  /** The document stays as it is, and the user is told why. */
  function showGoogleDocsConvertError(
    conversionType: 'FROM_GOOGLE_DOCS' | 'TO_GOOGLE_DOCS',
    errorType: GoogleDocsError,
  ): void {
    const isConversion = getConversion(getState()).conversionType === conversionType;
    const [citation] = getTexts('isCorrupt');
    if (isConversion && conversionType === 'FROM_GOOGLE_DOCS') word.undoAndSave(docId);
    resetState();
    word.runWordMacro(wordCommands.EndUserAction);
    dispatch(showModalAction({ type: 'CONVERSION_GDOCS_ERROR', conversionType, errorType, citation }));
  }

  const isCurrent = (one: DocumentAction) => one === action && !one.isOver;

  /**
   * Formats for the action that is under way, which Word waits for. A run that gives Word nothing to write lets it go, so
   * that the next command is taken.
   */
  async function runFormatting<Value>(
    name: string,
    work: (current: DocumentAction) => Promise<Value>,
  ): Promise<Outcome<Value>> {
    const current = action;
    if (!current) {
      if (word.getPluginState() === 'FORMATTING') word.updatePluginState('INACTIVE');
      return { end: 'cancelled' };
    }
    current.isFormatting = true;
    try {
      const value = await work(current);
      current.isFormatting = false;
      return { end: 'sent', value };
    } catch (error) {
      const isWanted = isCurrent(current);
      current.isFormatting = false;
      if (!isWanted) {
        logger.log.error(`[DOC] ${name}: ${error instanceof Error ? error.message : error}`);
        return { end: error instanceof DocProcessorCancelledError ? 'cancelled' : 'failed' };
      }
      const isMissing = error instanceof MissingStyleError;
      if (isMissing) {
        dispatch(showModalAction(error.modal));
        word.runWordMacro(wordCommands.EndUserAction);
      } else services.handleUnexpectedError(error, unexpectedError);
      word.updatePluginState('INACTIVE');
      return { end: isMissing ? 'missing style' : 'failed' };
    }
  }

  async function getSent<Value>(run: Promise<Outcome<Value>>): Promise<Value | null> {
    const outcome = await run;
    return outcome.end === 'sent' ? outcome.value : null;
  }

  function ensureWanted(current: DocumentAction): void {
    if (isCurrent(current)) return;
    logger.log.info('[DOC] State was reset, action cancelled');
    throw new DocProcessorCancelledError();
  }

  /** Hands Word what was formatted. What it has taken is what the document holds from then on. */
  async function deliver(current: DocumentAction, shuttle: Shuttle, noteWritten = () => {}) {
    // Without references the user still makes it.
    const holdsNew = Boolean(current.clusters.get(current.newClusterId)?.json);
    const next: KeptShuttle = {
      shuttle,
      noteTaken() {
        noteWritten();
        if (holdsNew) current.newClusterId = '';
      },
    };
    // Word may say that it has ended its work, and has fetched nothing.
    const ends = word.countEnds();
    const isWaiting = () => isCurrent(current) && word.countEnds() === ends;
    const result = await handover.send(next, isWaiting);
    if (result.type === 'ok') return result;
    ensureWanted(current);
    // Nobody would ever report that Word has written.
    if (isWaiting()) word.updatePluginState('INACTIVE');
    showNotFetched(store, result.error);
    return result;
  }

  /** What Word holds of a citation once it has taken these references. They may have changed here meanwhile. */
  function prepareDataNote(cluster: Cluster): () => void {
    const { json } = cluster;
    const data = cluster.getPubsWithCiteOptions().map(withoutPrivateNote);
    return () => {
      fields.setData(cluster.clusterId, data);
      if (cluster.json !== json) return;
      cluster.sendFullUpdate = false;
      references.set(cluster, false);
    };
  }

  function prepareNote({ cluster, text, writes, replaced }: FieldWriting): () => void {
    const noteData = writes === 'text' ? undefined : prepareDataNote(cluster);
    return () => {
      noteData?.();
      if (writes !== 'data') fields.setText(cluster.clusterId, text, replaced);
    };
  }

  function adoptForeignSettings(settings: DocSettings): void {
    ownSettings ??= docSettings;
    docSettings = settings;
  }

  /** A foreign style that can't be had would end each conversion anew. */
  async function settleSettings(): Promise<void> {
    if (!ownSettings) return;
    const { styleId, styleLabel } = docSettings;
    docSettings = await chooseSettings(docSettings, ownSettings, formatter.getStylesAndLocales);
    ownSettings = undefined;
    if (docSettings.styleId === styleId) return;
    dispatch(setDocSettingsAction(docSettings));
    dispatch(addNotificationAction({ type: 'DOC_SETTINGS_STYLE_ERROR', params: { styleLabel } }));
  }

  /** The first formatting takes longest. The thread begins with the style, while Word still sends the references. */
  async function prepareThread(): Promise<void> {
    if (isPrepared) return;
    isPrepared = true;
    try {
      await settleSettings();
      await formatter.format(docSettings, []);
    } catch (error) {
      // Whoever inserts the citation hears of it.
      logger.log.error(`[DOC] prepareThread: ${error instanceof Error ? error.message : error}`);
    }
  }

  /** Who comes while it is done already waits for that. */
  function learn(current: DocumentAction): Promise<void> {
    const work = () => learnTexts([...current.clusters.values()], docSettings, formatter, fields);
    learning = learning.then(work, work);
    return learning;
  }

  async function formatCurrent(current: DocumentAction, isRewrite: boolean) {
    await current.ensureClusterList();
    await current.ensurePubs();
    isPrepared = true;
    await settleSettings();
    if (!isRewrite) await learn(current);
    const canWait = (cluster: Cluster) => works.canHaveAgain(fields.getData(cluster.clusterId), cluster);
    const { shuttle, writings } = await formatDocument(current, docSettings, formatter, {
      fields,
      isRewrite,
      canWait,
    });
    ensureWanted(current);
    const notes = writings.map(prepareNote);
    return deliver(current, shuttle, () => {
      for (const note of notes) note();
    });
  }

  async function updateAndFormat(current: DocumentAction, isRewrite: boolean, unique = false) {
    await current.ensureClusterList();
    const prepared = prepareThread();
    await current.ensurePubs();
    await works.refresh();
    await prepared;
    if (unique) {
      makeClusterPubsUnique({
        getAllClusters: () => [...current.clusters.values()],
        setPubData: (cluster: Cluster) => references.set(cluster, true),
      });
    }
    return formatCurrent(current, isRewrite);
  }

  /** Puts the chosen references in the place of the citation that is made or changed. */
  function setCurrentCluster(current: DocumentAction, chosen: readonly DocPub[]): Cluster {
    const old = current.clusters.get(current.currentClusterId);
    if (!old) throw new DocProcessorError('Did not get new cluster data from Word');
    const { clusterId, fieldPosition, note_index, text } = old;
    const cluster = new Cluster(
      {
        clusterId,
        fieldPosition,
        futureClusterId: '',
        metadata: {},
        note_index: String(note_index),
        text,
        json: '',
        sendFullUpdate: true,
      },
      host,
    );
    const stored = works.findStored(chosen);
    cluster.addCitations(
      chosen.map((pub) => ({ ...(stored.get(pub._id ?? '') ?? pub), _cite_options: pub._cite_options })),
    );
    if (chosen.length === 0) cluster.setShouldBeRemoved();
    current.clusters.set(clusterId, cluster);
    return cluster;
  }

  return {
    ...createWholeDocument({ ...works, getAction: () => action, references }, services),
    docId,
    gate,
    references,
    handleConversionSuccess: gate.handleConversionSuccess,
    resetState,
    startNewAction,
    getAction: () => action,
    updateAndFormatCitations: (unique = false) =>
      getSent(runFormatting('updateAndFormatCitations', (current) => updateAndFormat(current, true, unique))),
    /** Words that users have typed into citations go with a rewrite. Else they stay as long as the citation does. */
    formatCitations: (isRewrite = true) =>
      getSent(runFormatting('formatCitations', (current) => formatCurrent(current, isRewrite))),

    /** Formats all of a long document while its user looks for a work, so that the new citation alone is left to wait for. */
    async formatAhead(): Promise<void> {
      const current = action;
      if (!current || current.isOver) return;
      await prepareThread();
      try {
        await learn(current);
      } catch (error) {
        logger.log.error(`[DOC] formatAhead: ${error instanceof Error ? error.message : error}`);
      }
    },

    /** Has Word write links in the place of citations, and upload the document. */
    convertToGoogleDocs: () =>
      getSent(
        runFormatting('convertToGoogleDocs', async (current) => {
          await current.ensureClusterList();
          await current.ensurePubs();
          const clusters = [...current.clusters.values()];
          const links = await getGoogleDocsLinks(
            clusters,
            docSettings,
            services.getApiKey(),
            services.googleDocs,
          );
          ensureWanted(current);
          if (links.type === 'error') return showGoogleDocsConvertError('TO_GOOGLE_DOCS', links.error);
          return deliver(current, links.value);
        }),
      ),

    /** Makes ready for references that come without the dialog, as the template's own tests send them. */
    prepareTestCluster(currentClusterId: string, isNew: boolean): void {
      const current = action ?? startNewAction();
      current.currentClusterId = currentClusterId;
      if (isNew) current.newClusterId = currentClusterId;
      works.noteCompared();
    },

    /** Puts the chosen references at the cursor. */
    async addCluster(pubs: readonly DocPub[]): Promise<InsertEnd> {
      if (word.getPluginState() !== 'FORMATTING') word.updatePluginState('FORMATTING');
      const outcome = await runFormatting('addCluster', async (current) => {
        await current.ensureClusterList();
        if (!getAutoUpdateBibliography(getState()) && pubs.length > 0) {
          const cluster = setCurrentCluster(current, pubs);
          const text: WordText = {
            string: formatPlaceholderCluster(cluster.getPubsWithCiteOptions()),
            styles: { styleEntry: [] },
          };
          const entry = buildClusterUpdate(
            cluster.clusterId,
            text,
            cluster.getPubDataOrThrow(),
            cluster.citations,
            cluster.clusterId === current.newClusterId,
          );
          const noteData = prepareDataNote(cluster);
          return deliver(current, buildUnformattedClusterShuttle(docSettings, entry), () => {
            noteData();
            fields.setOutdated(cluster.clusterId, text.string);
          });
        }
        await current.ensurePubs();
        setCurrentCluster(current, pubs);
        return updateAndFormat(current, false);
      });
      if (outcome.end !== 'sent') return outcome.end;
      const { value: result } = outcome;
      return result.type === 'ok' && result.value.message === 'ok' ? 'sent' : 'failed';
    },

    /** The references of the citation that Word sends for editing, or null when they are damaged. */
    readEditedCluster(record: ClusterRecord): DocPub[] | null {
      const cluster = new Cluster(record, host);
      if (!cluster.decodeAndSetPubs(record.json)) return null;
      fields.setData(cluster.clusterId, cluster.held);
      const stored = references.has(cluster.clusterId)
        ? undefined
        : works.findStored(cluster.getPubDataOrThrow());
      for (const [id, pub] of stored ?? []) {
        const { source_id } = cluster.getPubDataOrThrow().find(({ _id }) => _id === id) ?? {};
        if (source_id) cluster.replacePub(source_id, pub);
      }
      references.set(cluster, cluster.sendFullUpdate);
      return cluster.getPubsWithCiteOptions();
    },

    /** Takes over what the scan of the document's file has found. Once, even when that was nothing. */
    async readFromParsedDocx(filePath: string): Promise<void> {
      if (docxRead) return;
      logger.log.info('[DOC] Reading parsed .docx file');
      const parsed = await services.docxScans.getParsedDocx(filePath);
      docxRead = true;
      if (!parsed) return;
      for (const { clusterId, pubs } of parsed.clusterPubs) host.scanned.set(clusterId, pubs);
      gate.setNeeded(parsed.conversionNeeded);
    },

    sendShuttleToWord: (shuttle: Shuttle) => handover.send({ shuttle }),

    takeShuttle: handover.take,
    isTooLate: handover.isTooLate,

    getDocSettings: () => docSettings,
    setDocSettings(settings: DocSettings): void {
      docSettings = settings;
    },
    adoptForeignSettings,

    getDocumentPubById: references.getById,
    getAllPubData: references.getAll,
    getUnreadTexts: () => ({
      citations: getTexts('isCorrupt'),
      partial: getTexts('isPartial').map(describeEndNoteText),
    }),
    replacePubs: works.replacePubs,
    noteLibraryChanges: works.noteLibraryChanges,

    async cleanupOnDestroy(): Promise<void> {
      const ended = action;
      action = undefined;
      ended?.end();
      if (ended?.isFormatting) word.updatePluginState('INACTIVE');
      try {
        await services.cslBridge.destroyDocCiteEngine(docId);
      } catch (error) {
        logToBugsnag(error);
      }
    },
  };
}

export type DocProcessor = ReturnType<typeof createDocProcessor>;
