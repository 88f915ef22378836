import type { Pub, PubDate } from '@reflorium/shared';

/** A piece of the text, with the groups of the expression that has found it. */
export interface Piece {
  start: number;
  end: number;
  text: string;
  groups: Readonly<Record<string, string | undefined>>;
}

/** A record with the parts of its date, of which its clean-up makes a date. */
export type DatedPub = Pub & Pick<PubDate, 'year' | 'month' | 'day'>;

type TextField = 'journal' | 'volume' | 'issue' | 'pages' | 'year' | 'month' | 'publisher' | 'doi';

/** A citation that is being read. What a field has taken of the text is claimed and serves no other one. */
export class CitationText {
  readonly pub: DatedPub = { pubtype: 'RF_ARTICLE' };
  /** The pieces that fields were read from. */
  readonly got = new Map<TextField, Piece>();
  private readonly claimed = new Set<number>();

  constructor(readonly text: string) {}

  /** All matches but blank ones. Each search begins anew behind the last match, as if the text began there. */
  findAll(expression: RegExp): Piece[] {
    const found: Piece[] = [];
    for (let from = 0, match: RegExpExecArray | null; from < this.text.length; from = found.at(-1)!.end) {
      match = expression.exec(this.text.slice(from));
      if (!match) break;
      const start = from + match.index;
      found.push({ start, end: start + match[0].length, text: match[0], groups: match.groups ?? {} });
    }
    return found.filter(({ text }) => text.trim());
  }

  /** The pieces whose first and last characters are free. */
  unused = (pieces: readonly Piece[]): Piece[] =>
    pieces.filter(({ start, end }) => !this.claimed.has(start) && !this.claimed.has(end - 1));

  isClaimed = (position: number): boolean => this.claimed.has(position);

  claim({ start, end }: Piece): void {
    for (let position = start; position < end; position++) this.claimed.add(position);
  }

  unclaimedText = ({ start, text }: Piece): string =>
    text
      .split('')
      .filter((_, place) => !this.claimed.has(start + place))
      .join('');

  /** Fills a field that is empty still with what was found for it, if anything, and claims that piece. */
  take(field: TextField, piece: Piece | undefined, value = piece?.text): void {
    if (!piece || this.pub[field]) return;
    this.pub[field] = value;
    this.got.set(field, piece);
    this.claim(piece);
  }
}

/** The last of the pieces in which another one begins. */
export const around = (piece: Piece, pieces: readonly Piece[]): Piece | undefined =>
  pieces.findLast(({ start, end }) => start <= piece.start && piece.start < end);
