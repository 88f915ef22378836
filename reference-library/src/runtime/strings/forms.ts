import { emphasisToTags, stripBracesMarkup, stripFormatting, tagsToLatex } from '@reflorium/shared';
import { mathToHtml } from './math';

const conversions = {
  plain: (text: string) => text,
  nomarkup: stripFormatting,
  html: (text: string) => mathToHtml(emphasisToTags(text), stripBracesMarkup),
  bibtex: tagsToLatex,
};

/** How formatted text of a reference is written: as stored, without markup, with tags, or as LaTeX. */
export type MarkupForm = keyof typeof conversions;

/** Converts a text between its markup forms. What is no text counts as empty. */
export function interconvertString(value: unknown, options: { format?: MarkupForm } = {}): string {
  if (typeof value !== 'string') return '';
  return (conversions[options.format ?? 'plain'] ?? conversions.plain)(value);
}
