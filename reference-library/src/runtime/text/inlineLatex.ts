const tagOfCommand = new Map([
  ['_', 'sub'],
  ['^', 'sup'],
  ['\\emph', 'i'],
  ['\\textit', 'i'],
  ['\\textbf', 'b'],
]);

/**
 * Titles with inline LaTeX as HTML: "$CO_{2}$" becomes "CO<sub>2</sub>". A command is what stands directly before a
 * brace; those without a tag are dropped and their argument stays, as does what an escaped brace means.
 */
export function convertInlineLatexToHtml(text: string): string {
  let html = '';
  /** The tags of the open braces, innermost last; an empty one for a brace without a tag. */
  const open: string[] = [];
  const close = (tag: string | undefined) => {
    if (tag) html += `</${tag}>`;
  };
  for (const token of text.match(/\\[{}$]|(?:[_^]|\\[a-zA-Z]+)?\{|\}|\$|\\|[_^]|[^\\{}$_^]+/g) ?? []) {
    if (token.endsWith('{') && token !== '\\{') {
      const tag = tagOfCommand.get(token.slice(0, -1)) ?? '';
      open.push(tag);
      if (tag) html += `<${tag}>`;
    } else if (token === '}' && open.length > 0) close(open.pop());
    else if (token === '$') {
      // Markup ends with its stretch between dollar signs, closed or not.
      for (let at = open.length - 1; at >= 0; at--) {
        close(open[at]);
        open[at] = '';
      }
    } else html += token;
  }
  for (const tag of open.reverse()) close(tag);
  return html;
}
