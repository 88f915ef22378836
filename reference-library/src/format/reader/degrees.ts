/** Degrees by their letters alone: "Ph.D.", "M.S.", "MBA", "Ed.D." */
const letters = [
  [/^(?:ph|ed|psy|th)\.? ?d\.?$|^d\.? ?(?:b\.?a|m\.?a|sc|phil|n\.?p|p\.?h)\.?$/i, 'Ph.D. Thesis'],
  [/^m\.? ?(?:a|s|sc|ed|eng|phil|f\.?a|b\.?a|p\.?h|res|th)\.?$/i, 'Masters Thesis'],
  [/^b\.? ?(?:a|s|sc|ed|eng)\.?$/i, "Bachelor's Thesis"],
] as const;

/** Degrees as theses name them, and the kind that they make. */
const degrees = [
  ...letters,
  [/ph\.? ?d|doctor/i, 'Ph.D. Thesis'],
  [/master|MSc|diplom|mathesis/i, 'Masters Thesis'],
  [/bachelor|BSc|bathesis/i, "Bachelor's Thesis"],
  [/habilitation/i, 'Habilitation'],
  [/dissertation/i, 'Ph.D. Thesis'],
] as const;

/** The kind of a thesis by what it is called. */
export const degreeIn = (text: string): string | undefined =>
  degrees.find(([degree]) => degree.test(text))?.[1];

/** The same where that is nothing but a degree, which names no thesis. */
export const degreeOf = (text: string): string | undefined =>
  letters.find(([degree]) => degree.test(text.trim()))?.[1];
