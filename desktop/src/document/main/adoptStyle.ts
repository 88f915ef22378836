import { convertOldStyleIdToNew, type StyleListEntry } from '@reflorium/shared';
import type { DocSettings } from '../../localSettings/common/getDefaultSettings';

/**
 * The settings with another style. One that is in no list here may still be had from the service; a document may name
 * it by an address.
 */
export async function adoptStyle(
  settings: DocSettings,
  styleId: string,
  findStyle: (id: string) => Promise<StyleListEntry | null>,
): Promise<DocSettings> {
  const style = await findStyle(styleId);
  if (style) return { ...settings, styleId: style._id, styleLabel: style.title, styleFile: style.filename };
  const id = convertOldStyleIdToNew(styleId);
  return id === settings.styleId
    ? settings
    : {
        ...settings,
        styleId: id,
        styleLabel: id.replace(/^.*\//, '').replaceAll('-', ' '),
        styleFile: `${id}.csl`,
      };
}
