import { isCustomStyleFile, type StyleList, type StyleListEntry } from '@reflorium/shared';
import type { ApiClient } from '../../api/common/ApiClient';
import { logger } from '../../logger/common/logger';
import { createGate } from '../../utils/common/createGate';
import { createStylesApi } from '../common/stylesApi';
import type { CslStyle } from '../common/types';
import { getStylesFolder, type StyleLocation, styleListPaths } from './folders';
import { openJsonFolder, readIds, readJsonFile, safeFileName, writeJsonFile } from './jsonFolder';

const tag = '[CITATION STYLES]';

const openStyles = (custom: boolean, location: StyleLocation) =>
  openJsonFolder<CslStyle>(getStylesFolder(custom, location), tag);

/** The citation styles and their lists on this computer. What is missing comes from the service. */
export function createStyleStore(client: ApiClient) {
  const api = createStylesApi(client);
  /** Renewing thousands of styles must not get in the way of what the user does meanwhile. */
  const takeTurn = createGate(8);

  async function readStyleIds(custom: boolean, location: StyleLocation): Promise<string[] | null> {
    try {
      return await readIds(getStylesFolder(custom, location));
    } catch (error) {
      logger.log.error(`${tag} Could not read style IDs:`, error);
      return null;
    }
  }

  async function readStyleList(
    custom = false,
    location: StyleLocation = 'local',
    ignoreMissing = false,
  ): Promise<StyleList | null> {
    try {
      return (await readJsonFile(styleListPaths[location](custom))) as StyleList;
    } catch (error) {
      const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
      if (!(ignoreMissing && isMissing)) logger.log.error(`${tag} Could not read style list`, error);
      return null;
    }
  }

  async function writeStyleList(list: StyleList, custom = false): Promise<void> {
    const path = styleListPaths.local(custom);
    try {
      await writeJsonFile(path, list);
    } catch (error) {
      logger.log.error(`${tag} Could not update style list ${path}`, error);
    }
  }

  async function findStyle(id: string, custom = false): Promise<StyleListEntry | null> {
    const list = await readStyleList(custom);
    return list?.styles[0]?.find(({ _id }) => _id === id) ?? null;
  }

  const deleteLocalStyle = (id: string, custom = false) => openStyles(custom, 'local').remove(id);

  /** The styles that a user made go with the user. */
  async function deleteCustomStyles(): Promise<void> {
    const ids = (await readStyleIds(true, 'local')) ?? [];
    await Promise.all(ids.map((id) => deleteLocalStyle(id, true)));
    await writeStyleList({ timestamp: 0, styles: [[]] }, true);
  }

  /** A user's style needs the account key. */
  async function downloadStyle(id: string, apiKey?: string, deleteOn404 = false): Promise<CslStyle | null> {
    if (!safeFileName(id)) return null;
    const answer = await (apiKey ? api.getCustomStyle(id, apiKey) : api.getStyle(id));
    const style = client.getSuccessJsonOrNull(answer);
    if (style) await openStyles(Boolean(apiKey), 'local').write(id, style);
    else if (deleteOn404 && client.getApiError(answer)?.status === 404) {
      await deleteLocalStyle(id, Boolean(apiKey));
    }
    return style;
  }

  async function downloadStyles(ids: readonly string[], apiKey?: string, deleteOn404 = false): Promise<void> {
    await Promise.all(ids.map((id) => takeTurn(() => downloadStyle(id, apiKey, deleteOn404))));
  }

  /** Makes the program's own styles the local ones. */
  async function copyBundledStyles(ids: readonly string[]): Promise<void> {
    logger.log.info(`${tag} Updating styles from bundled files`);
    const bundled = getStylesFolder(false, 'bundled');
    const local = openStyles(false, 'local');
    await Promise.all(ids.map((id) => takeTurn(() => local.copyFrom(bundled, id))));
  }

  /** The style of a document, or null when it can't be had. The name of its file tells whether a user made it. */
  async function loadStyle(styleId: string, styleFile: string, apiKey?: string): Promise<CslStyle | null> {
    const custom = isCustomStyleFile(styleFile);
    const style = await openStyles(custom, 'local').read(styleId);
    if (style || (custom && !apiKey)) return style;
    if (custom) return downloadStyle(styleId, apiKey);
    // The local copies may not be complete yet. Nobody should wait for the service then.
    return (await openStyles(false, 'bundled').read(styleId)) ?? downloadStyle(styleId);
  }

  return {
    ...api,
    readStyleIds,
    readStyleList,
    writeStyleList,
    findStyle,
    loadStyle,
    downloadStyle,
    downloadStyles,
    copyBundledStyles,
    deleteLocalStyle,
    deleteCustomStyles,
  };
}

export type StyleStore = ReturnType<typeof createStyleStore>;
