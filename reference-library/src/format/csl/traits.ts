/** What its variables mean in every type, whatever the type's fields say. */
export const inputNames = { note: 'note' };
