/** Degrees as theses name them, and the kind that they make. */
const degrees = [
  [/ph\.? ?d|doctor/i, 'Ph.D. Thesis'],
  [/master|MSc|diplom|mathesis/i, 'Masters Thesis'],
  [/bachelor|BSc|bathesis/i, "Bachelor's Thesis"],
  [/habilitation/i, 'Habilitation'],
  [/dissertation/i, 'Ph.D. Thesis'],
] as const;

/** The kind of a thesis by what it is called. */
export const degreeIn = (text: string): string | undefined =>
  degrees.find(([degree]) => degree.test(text))?.[1];
