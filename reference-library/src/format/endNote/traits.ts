/** A line that fits tells the format of a text. */
export const marks = [/^%0\s/, /^<\?xml\sversion="1\.0"\sencoding="UTF-8"/];

/** What its tags mean in every type, whatever the type's fields say. */
export const inputNames = { '%Ä': 'url', '%Ë': 'journal' };
