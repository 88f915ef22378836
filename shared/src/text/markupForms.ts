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

/** The text without emphasis, sub- and superscript tags and braces. */
export const stripFormatting = (text: string): string =>
  stripBracesMarkup(text).replace(/\\(?:textit|textbf|emph)|<\/?(?:i|b|sub|sup)>/g, '');

/** Line ends as line feeds, and no other control characters but tabs. */
export const removeControlChars = (text: string): string =>
  text.replace(/\r\n?/g, '\n').replace(/[\0-\x08\x0b-\x1f\x7f]/g, '');
