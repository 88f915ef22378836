import { removeControlChars as removeControls } from '@reflorium/shared';

type Text = string | null | undefined;

export { stripBracesMarkup } from '@reflorium/shared';
export * from './forms';
export * from './html';
export { latex2Unicode } from './latexToUnicode';
export * from './titleCase';
export * from './unicodeToLatex';

/** Puts a backslash before every brace that has none. */
export const escapeBraces = (text: Text): string => (text ?? '').replace(/(?<!\\)[{}]/g, '\\$&');

export const upperFirst = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** Line ends as line feeds, and no other control characters but tabs. */
export const removeControlChars = (text: Text): string => removeControls(text ?? '');
