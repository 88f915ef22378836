import { convertOldStyleIdToNew, type StyleListEntry } from '@reflorium/shared';
import type { DocSettings } from '../../../localSettings/common/getDefaultSettings';

/** Word keeps all settings of a document as texts. */
export type SentDocSettings = { [Name in keyof DocSettings]?: string };

export const settingNames = [
  'filePath',
  'styleId',
  'styleLabel',
  'styleFile',
  'styleLocale',
  'includeDoi',
  'clusterType',
] as const satisfies (keyof SentDocSettings)[];

/**
 * Merges the settings that Word has sent into the current ones. Replaces a former id of a style with its present one.
 */
export async function mergeDocSettings(
  current: DocSettings,
  sent: SentDocSettings,
  findStyle: (id: string) => Promise<Pick<StyleListEntry, '_id'> | null>,
): Promise<DocSettings> {
  const { includeDoi, ...settings } = { ...current, ...sent };
  // Word repeats its settings with every request, and the list of styles is long.
  const isKnown = settings.styleId === current.styleId;
  const known = isKnown ? { _id: current.styleId } : await findStyle(settings.styleId);
  return {
    ...(settings as DocSettings),
    includeDoi: typeof includeDoi === 'string' ? includeDoi === 'true' : includeDoi,
    styleId: known?._id ?? convertOldStyleIdToNew(settings.styleId),
  };
}
