/** The value of a JSON text from a page; nothing when it is none. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The same for data that pages write by hand: with raw line breaks within texts, or a comma behind the last member. */
export const parseLooseJson = (text: string): unknown =>
  parseJson(text) ?? parseJson(text.replace(/[\0-\x1F]/g, ' ').replace(/,(?=\s*[\]}])/g, ''));
