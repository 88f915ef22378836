import { createLibrary } from './createLibrary';

export { createLibrary, type Library } from './createLibrary';
export { cleanRecord } from './format/reader/cleanRecord';
export { autoCleanReference } from './library/autoCleanReference';

/** The library object of this process. */
export const sharedLibrary = createLibrary();
