import { createLibrary } from './createLibrary';

export { createLibrary, type Library } from './createLibrary';
export { cleanRecord } from './format/reader/cleanRecord';
export { autoCleanReference } from './library/autoCleanReference';
export { collectIdList, sha1 } from './library/identity';
export { replaceDiacritics } from './runtime/identifiers';
export { type RunStyle, type StyledText, type StyleRun, stripStyles } from './write/stripStyles';

/** The library object of this process. */
export const sharedLibrary = createLibrary();
