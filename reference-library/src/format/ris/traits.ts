/** A line that fits tells the format of a text. */
export const marks = [/^\s*TY\s+-\s/];

/** What its tags mean in every type, whatever the type's fields say. */
export const inputNames = {
  PY: 'published',
  Y1: 'published',
  DA: 'published',
  PG: 'pages',
  A1: 'author',
  T1: 'title',
  ID: 'doi',
  DOI: 'doi',
  L3: 'doi',
  N2: 'abstract',
  L1: 'url',
  L2: 'url',
  L4: 'url',
  RN: 'note',
  U2: 'pmid',
  IB: 'isbn',
};
