/** A page range as it was typed, without "p." and with plain hyphens. */
export const cleanPageRange = (text: string): string =>
  text
    .trimStart()
    .replace(/^(?:seiten?|s|pp?)(?:\.|\s)/i, '')
    .split(/[\u2010-\u2015-]/)
    .map((part) => part.trim())
    .join('-');

const joinRange = (start: string, end: string): string => (start && end ? `${start}-${end}` : start || end);

/** What stands in the first element of a name, and the text without all of them. */
function takeElements(text: string, name: string): { content: string; rest: string } {
  const [before = '', ...others] = text.split(`<${name}>`);
  const parts = others.map((part) => part.split(`</${name}>`));
  const rest = before + parts.map(([, ...after]) => after.join('')).join('');
  return { content: parts[0]?.[0] ?? '', rest };
}

const numberIn = (content: string) => /<n>\s*(\d+)/.exec(content)?.[1] ?? '';

/** Reads a range that is written as markup: its numbers, else the text that was typed. */
export function readPageMarkup(markup: string): string {
  if (!markup.includes('<')) return cleanPageRange(markup);
  const start = takeElements(markup, 'sp');
  const end = takeElements(start.rest, 'ep');
  const [from, to] = [numberIn(start.content), numberIn(end.content)];
  const typed = cleanPageRange(takeElements(end.rest, 'os').content);
  // The numbers of a preface's pages are Arabic here, whatever the pages say.
  if (from && to && !/^[ivxlcdm]+-[ivxlcdm]+$/i.test(typed)) return joinRange(from, to);
  return typed || from;
}

export const joinPages = (start: string, end: string) =>
  joinRange(cleanPageRange(start), cleanPageRange(end));
