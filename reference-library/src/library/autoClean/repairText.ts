import { convertHtmlEntitiesToUnicode, replaceControlChars, replaceU0308 } from '../../runtime/text';

const repairLetters = (text: string) => replaceControlChars(replaceU0308(text));

/** The text with its letters composed, without control characters, and with character references as characters. */
export function repairText(text: string): string {
  const repaired = repairLetters(text);
  return repaired.includes('&') ? repairLetters(convertHtmlEntitiesToUnicode(repaired)) : repaired;
}
