/**
 * The text of a file as readers take it: without a byte-order mark, its lines ended by line feeds. What is no text is
 * read as an empty one.
 */
export function importedText(text: unknown): string {
  const marked = typeof text === 'string' ? text : '';
  const bare = marked.startsWith('\uFEFF') ? marked.slice(1) : marked;
  return bare.includes('\r') ? bare.replace(/\r\n?/g, '\n') : bare;
}
