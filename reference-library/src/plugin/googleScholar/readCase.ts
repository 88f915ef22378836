import type { Pub } from '@reflorium/shared';
import { autoCleanLegalDocs } from '../../library/legal/autoCleanLegalDocs';
import { getJurisdiction } from '../../library/legal/jurisdictions';

const jurisdictionOf = (text: string | undefined) =>
  (text && getJurisdiction(text).jurisdiction) || undefined;

/** Reads "347 US 483", the first of several such citations. */
function readCitation(text = ''): Pub {
  for (const piece of text.split(',')) {
    const [, volume, journal, pages] = /^(\d+) (.+) (\d+)$/.exec(piece.trim()) ?? [];
    if (volume) return { volume, journal, pages };
  }
  return {};
}

/** Reads the byline of a case, such as "347 US 483 - Supreme Court, 1954 - Google Scholar". */
export function readCase(parts: readonly string[]): Pub {
  const [citation, line = ''] = parts.length > 2 ? parts : [undefined, parts[0]];
  const pieces = line.split(/\s*,\s*/);
  const year = pieces.pop();
  const [first = '', ...between] = pieces;
  const colon = first.indexOf(':');
  const court = first.slice(colon + 1);
  const jurisdiction =
    (colon > 0 && jurisdictionOf(first.slice(0, colon))) || jurisdictionOf(between[0]) || 'United States';
  const pub: Pub = { ...readCitation(citation), published: { year }, ...(court && { court }), jurisdiction };
  autoCleanLegalDocs(pub);
  return pub;
}
