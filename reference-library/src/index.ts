import { createLibrary } from './createLibrary';

export { createLibrary, type Library } from './createLibrary';
export type { LibraryHost, LogEvent, SanitizingProfile } from './host';

/** The library object of this process. */
export const sharedLibrary = createLibrary();
