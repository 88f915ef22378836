import { decodePercent } from '../text/decodePercent';

/** Takes off what the pattern finds until it finds nothing more. */
export function removeAll(text: string, pattern: RegExp): string {
  let rest = text.trim();
  while (pattern.test(rest)) rest = rest.replace(pattern, '').trim();
  return rest;
}

const prefix =
  /^(?:info:doi\/|doi:|doi\s+(?=10\.|https?:)|(?:https?:\/\/)?(?:(?:(?:dx|www)\.)?doi\.org[^/]*|doi\.acm\.org|doi\.ieeecomputersociety\.org)\/)/i;

/** What some links say behind the DOI. */
const linkEnd = /\?locatt=.*/i;

const bareDoi = (text: string) => removeAll(removeAll(text, linkEnd), prefix);

/** The DOI itself of one that is written as a link, after "doi:" or percent-encoded, which may hide any sign. */
export function normalizeDoi(text: string, repair: (decoded: string) => string): string {
  const doi = bareDoi(text);
  return doi.includes('%') ? bareDoi(repair(decodePercent(doi))) : doi;
}

/** The first DOI in a text that formats have a place for, or null. */
export function extractDoi(text: string): string | null {
  const doi = /10\.\d{4}\S+/.exec(text)?.[0];
  return doi ? cleanDoi(doi) : null;
}

export const cleanDoi = (doi: string): string => doi.replace(/\/$/, '');

/** What publishers' addresses have behind the DOI of an article. */
const addressEnd =
  /(?:\/|[./](?:abs|abstract|epdf|event_abstract|front-matter|full|full-?text|html?|meta|pdf|php|references|short|summary|xml)){1,4}$/i;

/**
 * bioRxiv names the version behind the DOI, which is a number there, and then the part of the page: "v1.article-info". DOIs of
 * others may end so: "10.21203/rs.3.rs-1/v1", "10.4121/13055618.v1".
 */
const version = /(\/[\d.]*\d)v\d+(?:\.[^/]*)?$/;

/** The DOI in the part of an address that begins with it: "10.1000/182/full.pdf" is 10.1000/182. */
export const cutDoi = (text: string): string => text.trim().replace(addressEnd, '').replace(version, '$1');

/** Those of older articles may hold brackets: "10.1002/(SICI)1097-4636(199823)43:4<338::AID-JBM16>3.0.CO;2-B". */
const printedDoi = /(?<![\d.])10\.\d{4,9}(?:\.\d+)*\/(?:[^\s<>"“”]|<\w{1,8}:[^\s<>"“”]{1,40}>){1,500}/;

const isAddress = (text: string) => /^(?:https?:\/\/|www\.|(?:[\w-]+\.)+[a-z]{2,}\/)/i.test(text);

/** A bracket that opens within the DOI closes there too: "10.1016/0140-6736(92)91234-5". */
function closesMore(text: string): boolean {
  const count = (signs: string) => [...text].filter((sign) => signs.includes(sign)).length;
  return /[)\]}]$/.test(text) && count(')]}') > count('([{');
}

/** The DOI without what the sentence or address around it leaves at its end. */
function trimDoi(found: string): string {
  let end = found.length;
  while (end > 0 && (/[.,;:!?'’*]/.test(found[end - 1]!) || closesMore(found.slice(0, end)))) end--;
  return found.slice(0, end);
}

/** The first DOI in a text that people have printed or pasted. */
export function readDoi(text: string): string | undefined {
  const word = text.split(/\s+/).find((part) => /10(?:\.|%2e)\d{4}/i.test(part)) ?? '';
  if (!isAddress(word)) {
    // A line may break between "https://doi.org/" or "doi:" and the rest.
    const found = printedDoi.exec(/%2f/i.test(text) ? decodePercent(text) : text)?.[0];
    return found && trimDoi(found);
  }
  // The DOI of a link to doi.org may hold any sign; other addresses go on behind it.
  const isLink = /^(?:https?:\/\/)?(?:[\w-]+\.)*doi\.org\//i.test(word);
  const found = printedDoi.exec(decodePercent(isLink ? word.replace(linkEnd, '') : word))?.[0];
  if (!found || isLink) return found && trimDoi(found);
  return cutDoi(trimDoi(found.replace(/[?&#].*/s, '')));
}
