/** What tells each format: a line in its first fifty that fits. */
const marks = {
  Bibtex: [/^\s*@[a-z]+\s*\{/i],
  Ris: [/^\s*TY\s+-\s/],
  EndNote: [/^%0\s/, /^<\?xml\sversion="1\.0"\sencoding="UTF-8"/],
  PubMedXML: [/^<PubmedArticle/],
  PubMedNBIB: [/^PMID-\s\d/],
  ISI: [/^PT\s+[JSPR]/],
  RefloriumJSON: [/%%REFLORIUMJSONEXPORT%%/],
  Citavi: [/<CitaviExchangeData/],
  RefWorks: [/^\s*RT\s/],
} satisfies Record<string, RegExp[]>;

export type FormatName = keyof typeof marks;

/** The format of a text, or null when it fits none or several. */
export function guessFormat(text: string): FormatName | null {
  const lines = text.replace(/^\uFEFF/, '').split(/[\r\n]/, 50);
  const fitting = (Object.keys(marks) as FormatName[]).filter((format) =>
    marks[format].some((mark) => lines.some((line) => mark.test(line))),
  );
  return fitting.length === 1 ? fitting[0]! : null;
}
