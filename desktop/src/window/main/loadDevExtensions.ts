import { setTimeout as sleep } from 'node:timers/promises';
import { logger } from '../../logger/common/logger';

/** A network that never answers keeps no developer from the program, in milliseconds. */
const LIMIT = 5000;

async function load(name: 'REACT_DEVELOPER_TOOLS' | 'REDUX_DEVTOOLS'): Promise<void> {
  try {
    // What is packed for users doesn't have it.
    const installer = await import('electron-devtools-installer');
    const loadExtensionOptions = { allowFileAccess: true };
    const extension = await installer.installExtension(installer[name], { loadExtensionOptions });
    logger.log.info(`Added Extension: ${extension.name}`);
  } catch (error) {
    const reason = error instanceof Error ? error.stack : error;
    logger.log.error(`An error occurred while loading an extension: ${reason}`);
  }
}

/** Adds React's components and the state to the developer tools of all pages. They are fetched at the first start. */
export async function loadDevExtensions(): Promise<void> {
  const isLoaded = Promise.all([load('REACT_DEVELOPER_TOOLS'), load('REDUX_DEVTOOLS')]);
  await Promise.race([isLoaded, sleep(LIMIT, undefined, { ref: false })]);
}
