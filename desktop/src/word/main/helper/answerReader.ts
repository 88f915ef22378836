function isComplete(text: string): boolean {
  try {
    return typeof JSON.parse(text) === 'object';
  } catch {
    return false;
  }
}

/**
 * Cuts what the helper writes into its answers, one a line, however its pieces arrive. An answer that is whole counts at
 * once, even when its line feed comes later or never.
 */
export function createAnswerReader(take: (answer: string) => void): (piece: string) => void {
  let text = '';
  let owesLineFeed = false;
  return (piece) => {
    text += piece;
    for (let end = text.indexOf('\n'); end >= 0; end = text.indexOf('\n')) {
      const line = text.slice(0, end).trim();
      text = text.slice(end + 1);
      if (line || !owesLineFeed) take(line);
      owesLineFeed = false;
    }
    const rest = text.trim();
    if (!rest.endsWith('}') || !isComplete(rest)) return;
    text = '';
    owesLineFeed = true;
    take(rest);
  };
}
