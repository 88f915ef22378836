import { findMath, mathToHtml, scriptsToHtml } from './math';

const tagOfCommand = new Map([
  ['\\textit{', 'i'],
  ['\\emph{', 'i'],
  ['\\textbf{', 'b'],
]);

const latexOfTag = new Map([
  ['<i>', '\\textit{'],
  ['</i>', '}'],
  ['<b>', '\\textbf{'],
  ['</b>', '}'],
  ['<sub>', '$_{'],
  ['</sub>', '}$'],
  ['<sup>', '$^{'],
  ['</sup>', '}$'],
]);

/** LaTeX emphasis as tags: "\emph{E. coli}" becomes "<i>E. coli</i>". A command that nothing closes is dropped. */
export function emphasisToTags(text: string): string {
  const parts: string[] = [];
  const open: { tag?: string; part: number }[] = [];
  let from = 0;
  for (const { 0: token, index } of text.matchAll(/\\(?:textit|emph|textbf)\{|[{}]/g)) {
    parts.push(text.slice(from, index));
    from = index + token.length;
    if (token === '}') {
      const tag = open.pop()?.tag;
      parts.push(tag ? `</${tag}>` : token);
    } else {
      const tag = tagOfCommand.get(token);
      open.push({ tag, part: parts.length });
      parts.push(tag ? `<${tag}>` : token);
    }
  }
  for (const { tag, part } of open) if (tag) parts[part] = '';
  return parts.join('') + text.slice(from);
}

/** A text that ends with the beginning of a command was cut off: none of its commands is read. */
const readEmphasis = (text: string) =>
  /\\(?:textit|emph|textbf)\{$/.test(text) ? text : emphasisToTags(text);

/** The tags i, b, sub and sup as LaTeX, and the references for "<", ">" and "&" as characters. */
export const tagsToLatex = (text: string): string =>
  text
    .replace(/<\/?(?:i|b|sub|sup)>/g, (tag) => latexOfTag.get(tag)!)
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&amp;', '&');

/** Removes the braces that protect the case of a title. A brace with a backslash is meant as such and stays. */
export const stripBracesMarkup = (text: string): string =>
  text.replace(/(\\?)([{}])/g, (_, escaped, brace) => (escaped ? brace : ''));

/** The same, but braces that protect case become marks. */
export const convertBracesMarkup = (text: string): string =>
  text.replace(/(\\?)([{}])/g, (_, escaped, brace) =>
    escaped ? brace : brace === '{' ? '<mark>' : '</mark>',
  );

/** For each character of a text, whether it belongs to a math segment, dollar signs included. */
export function getLatexMathMap(text: string): boolean[] {
  const inMath = new Array<boolean>(text.length).fill(false);
  for (const { start, end } of findMath(text)) inMath.fill(true, start, end + 1);
  return inMath;
}

/** Marks become braces again. Braces that were typed get a backslash, but for those of commands and math. */
function marksToBraces(text: string): string {
  const inMath = getLatexMathMap(text);
  /** How many braces are open in the argument of a command. */
  let depth = 0;
  return text.replace(/(?:\\[a-zA-Z]{3,})?\{|\}|<\/?mark>/g, (token, at: number) => {
    if (token === '<mark>') return '{';
    if (token === '</mark>') return '}';
    if (inMath[at]) return token;
    if (depth === 0 && token.length === 1) return `\\${token}`;
    depth += token === '}' ? -1 : 1;
    return token;
  });
}

/** The text without emphasis, sub- and superscript tags and braces. */
const stripFormatting = (text: string): string =>
  stripBracesMarkup(text).replace(/\\(?:textit|textbf|emph)|<\/?(?:i|b|sub|sup)>/g, '');

const conversions = {
  /** As stored: tags, LaTeX commands, math between dollar signs and braces that protect case, side by side. */
  plain: (text: string) => text,
  /** For labels and file names. */
  nomarkup: stripFormatting,
  /** For display: tags only. */
  html: (text: string) => mathToHtml(readEmphasis(text), stripBracesMarkup),
  /** For an editor: tags, marks for what keeps its case, and math other than scripts as it is written. */
  'html-extended': (text: string) => scriptsToHtml(readEmphasis(text), convertBracesMarkup),
  /** Back from that editor. */
  nopreservecase: marksToBraces,
  bibtex: tagsToLatex,
};

export type MarkupForm = keyof typeof conversions;

/** Converts the formatted text of a reference between its markup forms. What is no text counts as empty. */
export function interconvertString(value: unknown, options: { format?: MarkupForm } = {}): string {
  if (typeof value !== 'string') return '';
  return (conversions[options.format ?? 'plain'] ?? conversions.plain)(value);
}
