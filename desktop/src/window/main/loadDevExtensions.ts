import { setTimeout as sleep } from 'node:timers/promises';
import { logger } from '../../logger/common/logger';

/** A network that never answers keeps no developer from the program, in milliseconds. */
const LIMIT = 5000;

/** The installer tells the terminal of each try, which reads as if the program had failed. Gives the way back. */
function hideTries(): () => void {
  const { error } = console;
  console.error = (...values: unknown[]) => {
    if (!String(values[0]).startsWith('Failed to fetch extension')) error(...values);
  };
  return () => {
    console.error = error;
  };
}

/** Tells whether all is there. */
async function install(): Promise<boolean> {
  const showAll = hideTries();
  try {
    // What is packed for users doesn't have it.
    const installer = await import('electron-devtools-installer');
    const tools = [installer.REACT_DEVELOPER_TOOLS, installer.REDUX_DEVTOOLS];
    const loadExtensionOptions = { allowFileAccess: true };
    const extensions = await installer.installExtension(tools, { loadExtensionOptions });
    for (const { name } of extensions) logger.log.info(`Added Extension: ${name}`);
    return true;
  } catch (error) {
    const reason = error instanceof Error ? error.stack : error;
    logger.log.error(`An error occurred while loading an extension: ${reason}`);
    return false;
  } finally {
    showAll();
  }
}

/** Adds React's components and the state to the developer tools of all pages. They are fetched at the first start. */
export async function loadDevExtensions(): Promise<void> {
  if (await Promise.race([install(), sleep(LIMIT, false, { ref: false })])) return;
  console.log(
    'The developer tools lack React’s components and the state, which could not be fetched. Nothing else depends on them.',
  );
}
