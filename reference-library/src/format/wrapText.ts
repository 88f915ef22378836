/**
 * The lines of a text, broken at white space. A word as long as a line stands alone; where it comes first, an empty line
 * is before it.
 */
export function wrapText(text: string, width: number): string[] {
  const lines = [''];
  for (const word of text.split(/\s+/)) {
    const line = lines.at(-1)!;
    if (word.length >= width || (line && line.length + 1 + word.length > width)) lines.push(word);
    else lines[lines.length - 1] = line ? `${line} ${word}` : word;
  }
  return lines;
}
