/** The names of linked PDF files as one text: "internal-file://a.pdf internal-file://b.pdf". */
export const joinExternalPDFFilenames = (names: readonly string[]): string =>
  names
    .map(
      (name) => `internal-file://${name.replace(/^\s*(?:file|internal-pdf|internal-file):\/*/i, '').trim()}`,
    )
    .join(' ');

/** The names in such a text. A name may hold the word "file": only with its colon does it begin a new one. */
export const splitExternalPDFFilenames = (value: unknown): string[] =>
  typeof value === 'string'
    ? value.split(/(?<!\s)\s*internal-(?:pdf|file):\/*|(?:^|(?<!\s)\s+)file:\/*/).filter(Boolean)
    : [];

export const isPdfRestricted = (status: unknown): boolean =>
  status === 'restricted' || status === 'loginrequired' || status === 'proxyrestricted';
