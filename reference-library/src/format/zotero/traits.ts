/** What its members mean in every type, whatever the type's fields say. */
export const inputNames = { creators: 'creators', tags: 'zotero_tags' };
