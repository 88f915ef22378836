import { removePdfSigns } from './cleaning';
import { replaceDiacritics } from './folding';

/** Such a text stays as it is, whatever is done to its accents. Most are so. */
export const isAscii = (text: string): boolean => !/[^\0-\x7f]/.test(text);

/** A text with the signs of a keyboard. The Turkish İ has become an i with a loose dot in lower case. */
export const asTyped = (text: string): string =>
  isAscii(text)
    ? text
    : removePdfSigns(text.normalize('NFC'))
        .replaceAll('i\u0307', 'i')
        .replaceAll('ß', 'ss')
        .replaceAll('ſ', 's')
        .replaceAll('’', "'")
        .replace(/[\u2010-\u2015\u2212]/g, '-');

const scriptsWithMarks = /[\u0370-\u06ff\u1f00-\u1fff]/;
const marks = /[\u0300-\u036f\u0591-\u05c7\u064b-\u0655\u0670]/g;

/** Greek, Russian, Hebrew and Arabic words are typed without their marks: "Петр" is "Пётр". */
const withoutMarks = (text: string) =>
  scriptsWithMarks.test(text)
    ? text.normalize('NFD').replace(marks, '').replaceAll('ς', 'σ').normalize('NFC')
    : text;

/** A text as searches compare it: in small letters, without accents. */
export const asSearched = (text: string): string =>
  withoutMarks(replaceDiacritics(asTyped(text.toLowerCase())));
