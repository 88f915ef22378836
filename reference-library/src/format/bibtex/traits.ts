/** A line that fits tells the format of a text. */
export const marks = [/^\s*@[a-z]+\s*\{/i];
