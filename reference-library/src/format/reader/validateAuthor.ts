import type { AuthorName } from '@reflorium/shared';

/** What pages give where the author's name should stand. */
const noNames = [
  /^https?:\/\//,
  /^(?=[a-z\d-]{3,63}\.)[a-z\d][a-z\d-]*[a-z\d](?:\.[a-z]{2,})+$/i,
  /^(?:admin|(?:super )?user|staff)$/i,
  /(?:online|facebook)\s/i,
  /\scontacto\s/i,
  /\smujeres/i,
];

/** The name in an author text of a page, or null when it is none or known already. */
export function validateAuthor(text: string, known: readonly AuthorName[] = []): string | null {
  if (noNames.some((pattern) => pattern.test(text))) return null;
  const name = text.replace(/^by\s+/i, '').replace(/\s\|.*/s, '');
  return known.some(({ bak }) => bak === name) ? null : name;
}
