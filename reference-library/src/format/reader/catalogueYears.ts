/**
 * The year in which a catalogue says that a work came out. One in brackets was found out by cataloguers, or stands for
 * that of another calendar: "2549 [2006]", "1999 [i.e. 1998]".
 */
export const catalogueYear = (text: string): string | undefined =>
  (/\[[^[\]]*(\d{4})[^[\]]*\]/.exec(text) ?? /(\d{4})/.exec(text))?.[1];
