import { getConversion } from '../../../conversion/common/selectors';
import type { CitationConverter, ConvertedFields } from '../../../conversion/main/createCitationConverter';
import { describeEndNoteText } from '../../../conversion/main/endNoteCitations';
import { fail } from '../../../errors/common/result';
import { showModalAction } from '../../../window/common/actions';
import { wordCommands } from '../../../wordWire/common/wordCommands';
import type { DocumentServices } from '../documentServices';
import type { createFormatting } from '../formatting/createFormatting';
import type { DocumentSettings } from '../settings/createDocumentSettings';
import type { DocumentAction } from '../transfer/documentAction';
import { adoptServiceStyle, type GoogleDocsError, getGoogleDocsLinks } from './googleDocsLinks';

/**
 * Has the online service read citations that are links, by citation id. If that fails, ends the action and returns
 * null.
 */
export type ConvertLinks = (
  links: ReadonlyMap<string, string>,
  converter: CitationConverter,
) => Promise<ConvertedFields | null>;

/** The parts of a document's processor that a conversion uses. */
interface DocumentParts {
  docId: string;
  settings: DocumentSettings;
  formatting: Pick<ReturnType<typeof createFormatting>, 'run' | 'ensureWanted' | 'deliver'>;
  getAction(): DocumentAction | undefined;
  resetState(): void;
}

/** Converts a document from and to Google Docs, and reports the citations that a conversion couldn't read. */
export function createDocumentConversion(
  { docId, settings, formatting, getAction, resetState }: DocumentParts,
  { getApiKey, googleDocs, store: { dispatch, getState }, styleStore, word }: DocumentServices,
) {
  /**
   * Returns the texts of citations whose fields can't be read (`isCorrupt`), or of which a conversion couldn't read
   * every work (`isPartial`).
   */
  const getTexts = (which: 'isCorrupt' | 'isPartial') =>
    [...(getAction()?.clusters.values() ?? [])].flatMap((cluster) =>
      cluster[which] ? cluster.listedText : [],
    );

  /** Ends a conversion that failed in the online service. The document stays as it was, and the user is told why. */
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

  const convertLinks: ConvertLinks = async (links, converter) => {
    const action = getAction();
    const apiKey = getApiKey();
    const result = await converter.convertLinks(links, async (keys) =>
      apiKey ? googleDocs.convertWordCitations(apiKey, keys) : fail({ isOffline: false }),
    );
    if (!action || action.isOver) return null;
    if (result.type === 'error') {
      showGoogleDocsConvertError('FROM_GOOGLE_DOCS', result.error.isOffline ? 'offline' : undefined);
      return null;
    }
    const { fields, style } = result.value;
    settings.adoptForeign(await adoptServiceStyle(settings.get(), style, styleStore.findStyle));
    return fields;
  };

  return {
    convertLinks,

    /** Has Word replace the citations with links and upload the document. */
    convertToGoogleDocs: () =>
      formatting.run('convertToGoogleDocs', async (action) => {
        await action.ensureClusterList();
        await action.ensurePubs();
        const clusters = [...action.clusters.values()];
        const links = await getGoogleDocsLinks(clusters, settings.get(), getApiKey(), googleDocs);
        formatting.ensureWanted(action);
        if (links.type === 'error') return showGoogleDocsConvertError('TO_GOOGLE_DOCS', links.error);
        return formatting.deliver(action, links.value);
      }),

    getUnreadableTexts: () => ({
      citations: getTexts('isCorrupt'),
      partial: getTexts('isPartial').map(describeEndNoteText),
    }),
  };
}
