import { cutMath, latexMath, lazy } from '@reflorium/shared';
import table from './data/latex.json';
import { compose } from './latexToUnicode';

/** From every character that has a LaTeX form to that form. Of several forms the last one counts. */
const latexByCharacter = lazy<ReadonlyMap<string, string>>(() => {
  const forms = new Map<string, string>();
  for (const [accent, row] of Object.entries(table.accents)) {
    const command = /[a-zA-Z]/.test(accent) ? `${accent} ` : accent;
    for (const letter of row.letters.match(/\\?./g)!) {
      forms.set(compose(accent, letter.replace('\\', ''))!, `{\\${command}${letter}}`);
    }
  }
  for (const [name, letter] of Object.entries(table.letters)) forms.set(letter, `{\\${name}}`);
  for (const [command, symbol] of Object.entries(table.symbols)) forms.set(symbol, `${command}{}`);
  for (const [ligature, sign] of Object.entries(table.ligatures)) forms.set(sign, ligature);
  for (const [math, character] of latexMath()) forms.set(character, `$${math}$`);
  return forms;
});

const greek = /\p{Script=Greek}/u;
const greekWord = /\p{Script=Greek}{3}/u;

/**
 * Writes accented letters, symbols and Greek letters as LaTeX. Signs that LaTeX reserves stay as they are, and so does
 * Greek: a letter alone is a quantity, but words made of math could be neither printed nor read again.
 */
export const unicode2Latex = (text: string | null | undefined): string =>
  cutMath(text ?? '')
    .map((piece) => {
      const isGreek = !piece.math && greekWord.test(piece.text);
      return piece.text.replace(/[^\0-\x7f]/g, (character, at: number) => {
        if (isGreek && greek.test(character)) return character;
        const latex = latexByCharacter().get(character);
        if (!latex || !piece.math) return latex ?? character;
        const next = piece.text[at + 1];
        return latex.replace(/^\$|\$$/g, '') + (next && /[^/\s${}]/.test(next) ? '{}' : '');
      });
    })
    .join('');
