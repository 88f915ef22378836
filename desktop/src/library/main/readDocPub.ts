import { type DocPub, readFields } from '@reflorium/shared';

/** A reference as a document keeps it: a value of the wrong kind must reach neither the library nor the formatting. */
export const readDocPub = (record: object): DocPub => readFields(record);
