import { convertOldStyleId } from '@reflorium/shared';
import type { DocSettings } from '../../localSettings/common/getDefaultSettings';

/** Word keeps all settings of a document as texts. */
export type SentDocSettings = { [Name in keyof DocSettings]?: string };

/** The settings of a document after Word has sent its own, with the present id of a style that has had others. */
export async function mergeDocSettings(
  current: DocSettings,
  sent: SentDocSettings,
  findStyle: (id: string) => Promise<unknown>,
): Promise<DocSettings> {
  const { includeDoi, ...settings } = { ...current, ...sent };
  const styleId = await convertOldStyleId(settings.styleId, async (id) => Boolean(await findStyle(id)));
  return {
    ...(settings as DocSettings),
    includeDoi: typeof includeDoi === 'string' ? includeDoi === 'true' : includeDoi,
    styleId,
  };
}
