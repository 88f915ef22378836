import type { StyleListEntry } from '@reflorium/shared';
import type { DocSettings } from '../../localSettings/common/getDefaultSettings';

/** The settings with another style, or as they are when this program doesn't know it. */
export async function adoptStyle(
  settings: DocSettings,
  styleId: string,
  findStyle: (id: string) => Promise<StyleListEntry | null>,
): Promise<DocSettings> {
  const style = await findStyle(styleId);
  if (!style) return settings;
  return { ...settings, styleId: style._id, styleLabel: style.title, styleFile: style.filename };
}
