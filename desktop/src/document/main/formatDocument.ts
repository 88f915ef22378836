import { mergeAdjacentClusters, partitionClusters } from '../../cluster/main/arrangeClusters';
import type { Cluster } from '../../cluster/main/Cluster';
import {
  buildClusterTextUpdate,
  buildClusterUpdate,
  buildFormattingShuttle,
} from '../../cluster/main/shuttles';
import { isFullJsonStyle } from '../../csl/common/styleTypes';
import type { CslLocale, CslStyle } from '../../csl/common/types';
import { type CslOutput, convertCslOutput } from '../../csl/main/convertCslOutput';
import type { CslBridge } from '../../csl/main/createCslBridge';
import type { CiteRequest } from '../../csl/main/cslMessages';
import type { LocaleStore } from '../../csl/main/localeStore';
import type { StyleStore } from '../../csl/main/styleStore';
import { ThreadSilenceError } from '../../errors/common/namedErrors';
import type { DocSettings } from '../../localSettings/common/getDefaultSettings';
import type { ModalProps } from '../../window/common/state';
import type { DocumentAction } from './documentAction';

export interface FormattingServices {
  cslBridge: Pick<CslBridge, 'postToCslWorker'>;
  localeStore: Pick<LocaleStore, 'getLocales'>;
  styleStore: Pick<StyleStore, 'loadStyle'>;
  getApiKey(): string | undefined;
}

/** The style or language of a document can't be had. The user may choose another one. */
export class MissingStyleError extends Error {
  readonly modal: ModalProps;
  constructor(
    readonly missingFile: 'style' | 'locale',
    fileLabel: string,
  ) {
    super(`Missing ${missingFile}: ${fileLabel}`);
    this.modal = { type: 'REPLACE_CITATION_STYLE', missingFile, fileLabel };
  }
}

/** Finds the style and the languages of a document. Those used last are kept. */
export function createStyleLoader({ localeStore, styleStore, getApiKey }: FormattingServices) {
  let known: { styleId: string; style: CslStyle; localeId: string; locales: CslLocale[] } | undefined;

  function getLocaleId({ styleLocale }: DocSettings, style: CslStyle): string {
    if (styleLocale !== 'default') return styleLocale;
    return (isFullJsonStyle(style) && style.csljson.attrs['default-locale']) || 'en-US';
  }

  return async (settings: DocSettings): Promise<{ style: CslStyle; locales: CslLocale[] }> => {
    const { styleId, styleFile, styleLabel } = settings;
    const style =
      known?.styleId === styleId ? known.style : await styleStore.loadStyle(styleId, styleFile, getApiKey());
    if (!style) throw new MissingStyleError('style', styleLabel);
    const localeId = getLocaleId(settings, style);
    const locales = known?.localeId === localeId ? known.locales : await localeStore.getLocales(localeId);
    if (locales.length === 0) throw new MissingStyleError('locale', settings.styleLocale);
    known = { styleId, style, localeId, locales };
    return { style, locales };
  };
}

type GetStylesAndLocales = ReturnType<typeof createStyleLoader>;

/** The settings that came with foreign citations, as far as they can be had. Else the document keeps its own. */
export async function chooseSettings(
  foreign: DocSettings,
  own: DocSettings,
  getStylesAndLocales: GetStylesAndLocales,
): Promise<DocSettings> {
  for (const settings of [foreign, { ...foreign, styleLocale: own.styleLocale }]) {
    try {
      await getStylesAndLocales(settings);
      return settings;
    } catch (error) {
      if (!(error instanceof MissingStyleError)) throw error;
      if (error.missingFile === 'style') return own;
    }
  }
  return own;
}

/** The citation that the user is still making has no references. */
const getComplete = (clusters: readonly Cluster[]) =>
  partitionClusters(clusters).good.filter(({ json }) => json);

async function runCsl(
  clusters: readonly Cluster[],
  settings: DocSettings,
  docId: string,
  getStylesAndLocales: GetStylesAndLocales,
  { cslBridge }: FormattingServices,
): Promise<CslOutput> {
  const { style, locales } = await getStylesAndLocales(settings);
  const changed = clusters.filter(({ sendFullUpdate }) => sendFullUpdate);
  const request: CiteRequest = {
    type: 'cite',
    docId,
    style,
    locales,
    includeDOI: settings.includeDoi,
    clustersForCsl: clusters.map((cluster) => ({
      id: cluster.clusterId,
      note_index: cluster.note_index,
      pubs: cluster.getPubsWithCiteOptions(),
    })),
    changedClusterIds: changed.length > 0 ? changed.map(({ clusterId }) => clusterId) : null,
  };
  const answer = await cslBridge.postToCslWorker(request).catch((error) => {
    // It would hold up all documents once more.
    if (error instanceof ThreadSilenceError) throw error;
    // The thread may have ended over another document. A new one takes its place.
    return cslBridge.postToCslWorker(request);
  });
  return convertCslOutput(answer);
}

/** Formats a document while its user chooses a work, so that the next citation alone is left to wait for. */
export async function formatAhead(
  { clusters }: DocumentAction,
  settings: DocSettings,
  docId: string,
  getStylesAndLocales: GetStylesAndLocales,
  services: FormattingServices,
): Promise<void> {
  await runCsl(getComplete([...clusters.values()]), settings, docId, getStylesAndLocales, services);
}

/** Formats all citations of an action and the bibliography. Gives what Word is to write, and the fields sent whole. */
export async function formatDocument(
  { clusters, newClusterId }: DocumentAction,
  settings: DocSettings,
  docId: string,
  getStylesAndLocales: GetStylesAndLocales,
  services: FormattingServices,
) {
  const all = mergeAdjacentClusters([...clusters.values()]);
  const { corrupt, forRemoval } = partitionClusters(all);
  const complete = getComplete(all);
  const { bibliography, citations } = await runCsl(complete, settings, docId, getStylesAndLocales, services);
  const entries = complete.flatMap((cluster) => {
    const { clusterId, sendFullUpdate } = cluster;
    const text = citations.get(clusterId);
    if (!text) return [];
    return sendFullUpdate
      ? buildClusterUpdate(
          clusterId,
          text,
          cluster.getPubDataOrThrow(),
          cluster.citations,
          clusterId === newClusterId,
        )
      : buildClusterTextUpdate(clusterId, text);
  });
  const shuttle = buildFormattingShuttle({
    docSettings: settings,
    bibliography,
    clusters: entries,
    corruptClusters: corrupt,
    removedClusters: forRemoval,
  });
  return { shuttle, sentWhole: complete.filter(({ sendFullUpdate }) => sendFullUpdate) };
}
