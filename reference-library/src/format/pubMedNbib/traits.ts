/** A line that fits tells the format of a text. */
export const marks = [/^PMID-\s\d/, /^\s*OWN\s*-\sERIC$/];
