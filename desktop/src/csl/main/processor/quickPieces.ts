/** How a piece of text is written, such as "italic". */
type Decoration = readonly unknown[];

/** What a style says of a piece: what stands before, behind and between its parts. */
interface Form {
  strings?: Record<string, unknown>;
  decorations?: readonly Decoration[];
}

/** A text, or the pieces that it is made of, on its way to the output. */
interface Piece {
  levelname?: string;
  strings: Record<string, unknown>;
  decorations: Decoration[];
  blobs: unknown;
  /** The language that it is written in, if it is another one. */
  new_locale?: string;
  /** Its decorations and those of all pieces around it. */
  alldecor: Decoration[][];
}

type Escape = (text: string) => string;

interface PieceHost {
  tmp: { area: string };
  opt: { mode: string; development_extensions: Record<string, boolean> };
}

/** Gives texts and, between them, numbers that may still become ranges. */
type WritePieces = (
  this: { string: WritePieces },
  host: PieceHost,
  pieces: readonly Piece[],
  around?: Piece | false,
) => unknown[];

export interface PieceLibrary {
  /** What a text goes through on its way out. */
  getSafeEscape(host: PieceHost): Escape;
  Output: {
    Formats: Record<string, { text_escape: Escape }>;
    Queue: { prototype: { string: WritePieces } };
  };
  Blob: {
    new (text?: unknown, form?: Form, level?: string): Piece;
    prototype: { push(piece: Piece | false): void };
  };
}

/** Whether a piece adds nothing to what stands in it. */
const isBare = ({ strings, decorations, new_locale }: Piece) =>
  decorations.length === 0 && !strings.prefix && !strings.suffix && !new_locale;

/** Half of all pieces are one in another, since each macro and each group of a style makes one. */
function passBarePieces(library: PieceLibrary): void {
  const queue = library.Output.Queue.prototype;
  const { string } = queue;
  let written: { around: Piece; texts: unknown[] } | undefined;

  queue.string = function (host, pieces, around) {
    if (written && written.around === around) {
      const { texts } = written;
      written = undefined;
      return texts;
    }
    const [piece, other] = pieces;
    const isAlone = around && piece && !other && Array.isArray(piece.blobs) && piece.blobs.length > 0;
    if (isAlone && isBare(around) && !piece.strings.first_blob) {
      const texts = this.string(host, piece.blobs as Piece[], piece);
      if (texts.length < 2) return texts;
      // The processor asks for them once more.
      written = { around: piece, texts };
    }
    return string.call(this, host, pieces, around);
  };
}

/** Puts quicker forms of what makes and writes pieces in their places: there are about a hundred for each reference. */
export function quickenPieces(library: PieceLibrary): void {
  const { prototype } = library.Blob;

  function Blob(this: Piece, text?: unknown, form?: Form, level?: string) {
    this.levelname = level;
    this.strings = form
      ? Object.assign({ prefix: '', suffix: '' }, form.strings)
      : { prefix: '', suffix: '', delimiter: '' };
    this.decorations = [];
    if (form?.decorations) for (const one of form.decorations) this.decorations.push([...one]);
    this.blobs = typeof text === 'string' ? text : text ? [text] : [];
    this.alldecor = [this.decorations];
  }
  Blob.prototype = prototype;
  library.Blob = Blob as unknown as PieceLibrary['Blob'];

  const { getSafeEscape, Output } = library;
  const leave: Escape = (text) => text;
  library.getSafeEscape = (host) => {
    const { area } = host.tmp;
    if (host.opt.development_extensions.thin_non_breaking_space_html_hack) return getSafeEscape(host);
    return area === 'bibliography' || area === 'citation'
      ? Output.Formats[host.opt.mode]!.text_escape
      : leave;
  };

  passBarePieces(library);

  const { push } = prototype;
  prototype.push = function (this: Piece, piece) {
    if (!piece || !Array.isArray(this.blobs)) {
      push.call(this as never, piece);
      return;
    }
    piece.alldecor = [...piece.alldecor, ...this.alldecor];
    this.blobs.push(piece);
  };
}
