/** An element's value: its text, the record of its children, or a list of such values where its name repeats. */
export type XmlValue = string | XmlRecord | XmlValue[];
/** Without a prototype, since any element name may be a key. */
export interface XmlRecord {
  [name: string]: XmlValue | undefined;
}

/** The text of an element that has attributes, which are members of their own with "@" before their names. */
export const TEXT_KEY = '#text';
