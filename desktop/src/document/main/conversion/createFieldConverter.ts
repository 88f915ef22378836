import { logToBugsnag } from '../../../bugsnag/common/logToBugsnag';
import type { Cluster } from '../../../cluster/main/Cluster';
import { createCitationConverter } from '../../../conversion/main/createCitationConverter';
import type { ConvertedCitations, MarkAsLibraryPub } from '../../../conversion/main/shareReferences';
import { DocProcessorError } from '../../../errors/common/namedErrors';
import { logger } from '../../../logger/common/logger';
import { doInSlices } from '../../../utils/common/doInSlices';
import type { DocumentReferences } from '../references/documentReferences';
import { normalizeText } from '../typed/wordFields';
import type { ConvertLinks } from './createDocumentConversion';

/** The parts of a document that the conversion of its fields uses. */
export interface ConvertedDocument {
  readonly references: DocumentReferences;
  readonly convertLinks: ConvertLinks;
  readonly markAsLibraryPub: MarkAsLibraryPub;
}

/** Whether the field itself holds no data. EndNote's records come with the list, and the service reads links. */
export const isWithoutData = ({ conversionType, googleDocsLink }: Cluster) =>
  conversionType === 'endNote' || (conversionType === 'googleDocs' && Boolean(googleDocsLink));

/**
 * Converts the fields of other programs during one action in a document. A field that can't be converted is marked as
 * corrupt, and its text stays as it is.
 */
export function createFieldConverter(
  { references, convertLinks, markAsLibraryPub }: ConvertedDocument,
  isWanted: () => boolean,
) {
  const converter = createCitationConverter(markAsLibraryPub);
  /** The data of fields that couldn't be converted at the first attempt. */
  const failed = new Map<Cluster, string>();

  /** Stores the converted references in the citation. Throws if there are none. */
  function store(cluster: Cluster, converted: ConvertedCitations | undefined): void {
    if (!converted?.pubs.length) {
      throw new DocProcessorError(`Could not convert ${cluster.conversionType} citations`);
    }
    cluster.setPubsAndCitations(converted.pubs, converted.citeOptions);
    cluster.conversionType = null;
    cluster.isPartial = converted.isPartial ?? false;
    const { isHandwritten = false, writtenText = cluster.text } = converted;
    if (normalizeText(writtenText) !== normalizeText(cluster.text)) cluster.writtenText = writtenText;
    cluster.isHandwritten = isHandwritten || cluster.writtenText !== undefined;
    cluster.sendFullUpdate = true;
    references.set(cluster, true);
  }

  async function convertData(cluster: Cluster, data: string): Promise<void> {
    const { conversionType } = cluster;
    if (conversionType !== 'citavi' && conversionType !== 'mendeley' && conversionType !== 'zotero') {
      throw new DocProcessorError(`Unexpected ${conversionType} conversionType`);
    }
    store(cluster, await converter.convertField(conversionType, data));
  }

  return {
    /** Converts a field's data. If this fails, `retryFailed` tries again. */
    async convert(cluster: Cluster, data: string): Promise<void> {
      try {
        await convertData(cluster, data);
      } catch {
        cluster.setIsCorrupt();
        failed.set(cluster, data);
      }
    },

    /**
     * Call this when all fields have been read. A field may only name a work, whose data then come from another field.
     */
    async retryFailed(): Promise<void> {
      const retried = [...failed];
      failed.clear();
      const convert = async ([cluster, data]: [Cluster, string]) => {
        const { clusterId, conversionType } = cluster;
        cluster.isCorrupt = false;
        try {
          await convertData(cluster, data);
        } catch (error) {
          cluster.setIsCorrupt();
          logger.log.error(
            `Could not convert ${conversionType} citations of cluster ${clusterId} from string: ${data}`,
          );
          logToBugsnag(error);
        }
      };
      await doInSlices(retried, convert, isWanted);
    },

    /** Converts fields without data. `endNoteRecords` is undefined if the fields are links. */
    async convertWithoutData(
      clusters: readonly Cluster[],
      endNoteRecords: string | undefined,
    ): Promise<void> {
      const isLinks = endNoteRecords === undefined;
      const contents = new Map(
        clusters.map(({ clusterId, googleDocsLink = '', text }) => [
          clusterId,
          isLinks ? googleDocsLink : text,
        ]),
      );
      const fields = isLinks
        ? await convertLinks(contents, converter)
        : await converter.convertEndNote(contents, endNoteRecords);
      if (!fields || !isWanted()) return;
      await doInSlices(clusters, (cluster) => {
        try {
          store(cluster, fields.get(cluster.clusterId));
        } catch (error) {
          logToBugsnag(error);
          cluster.setIsCorrupt();
        }
      });
    },
  };
}
