/** The text of a file as readers take it: without a byte-order mark, its lines ended by line feeds. */
export function importedText(text: string | null | undefined): string {
  const marked = text ?? '';
  const bare = marked.startsWith('\uFEFF') ? marked.slice(1) : marked;
  return bare.includes('\r') ? bare.replace(/\r\n?/g, '\n') : bare;
}
