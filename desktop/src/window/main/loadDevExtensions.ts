import { setTimeout as sleep } from 'node:timers/promises';
import { logger } from '../../logger/common/logger';

/** A network that never answers keeps no developer from the program, in milliseconds. */
const LIMIT = 5000;

async function install(): Promise<void> {
  try {
    // What is packed for users doesn't have it.
    const installer = await import('electron-devtools-installer');
    const tools = [installer.REACT_DEVELOPER_TOOLS, installer.REDUX_DEVTOOLS];
    const loadExtensionOptions = { allowFileAccess: true };
    const extensions = await installer.installExtension(tools, { loadExtensionOptions });
    for (const { name } of extensions) logger.log.info(`Added Extension: ${name}`);
  } catch (error) {
    const reason = error instanceof Error ? error.stack : error;
    logger.log.error(`An error occurred while loading an extension: ${reason}`);
  }
}

/** Adds React's components and the state to the developer tools of all pages. They are fetched at the first start. */
export const loadDevExtensions = (): Promise<void> =>
  Promise.race([install(), sleep(LIMIT, undefined, { ref: false })]);
