/** Abbreviations of law are written with and without stops and blanks. */
export const withoutStops = (text: string) => text.toUpperCase().replace(/[\s.]+/g, '');

/** Word types curly ones. */
export const straightenApostrophes = (text: string) => text.replaceAll('’', "'");
