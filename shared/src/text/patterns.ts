/** The source of a pattern that finds the text itself, full stops and braces included. */
export const escapeLiteral = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
