import { collectIdList, sha1 } from '@reflorium/reference-library/model';
import { findIdentityKeys, findTitleKey, type Pub } from '@reflorium/shared';

const rules = { collectIdList, sha1 };

/** The keys by which references of the same work find each other. */
export const identityKeys = (pub: Pub): string[] => findIdentityKeys(pub, rules);

/** Asks for the references that have had a key in a file. Thousands may share one. */
export const fileKey = (key: string): string => `file:${key}`;

/** The keys by which references that may be the same work are looked up. */
export const likelyKeys = (pub: Pub): string[] => [...identityKeys(pub), ...findTitleKey(pub)];

/** All by which a reference is looked up. */
export const lookupKeys = (pub: Pub): string[] => [
  ...likelyKeys(pub),
  ...(pub.original_citekey ? [fileKey(pub.original_citekey)] : []),
];

/** Takes the id of a reference and its keys as JSON. */
export const addIdentityKeys = 'INSERT INTO IdentityKeys SELECT ?, value FROM json_each(?)';
