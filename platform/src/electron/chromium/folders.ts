import { join } from 'node:path';

/** Where Chromium keeps cookies and the pages' storage, inside the program's own data. */
export const profileFolder = (userData: string): string => join(userData, 'Chromium');

/** Where the browser has its own, in which links open. */
export const linkFolder = (profile: string): string => join(profile, 'Links');
