/** Degrees as theses name them, and the kind that they make. */
const degrees = [
  [/ph\.? ?d|doctor/i, 'Ph.D. Thesis'],
  [/master|MSc|diplom|mathesis/i, 'Masters Thesis'],
  [/bachelor|BSc|bathesis/i, "Bachelor's Thesis"],
  [/habilitation/i, 'Habilitation'],
  [/dissertation/i, 'Ph.D. Thesis'],
  // Degrees by their letters alone: "M.S.", "MBA", "Ed.D."
  [/^M\.? ?(?:A|S|Sc|Ed|Eng|Phil|F\.?A|B\.?A|P\.?H|Res|Th)\.?$/i, 'Masters Thesis'],
  [/^B\.? ?(?:A|S|Sc|Ed|Eng)\.?$/i, "Bachelor's Thesis"],
  [/^(?:D\.? ?(?:B\.?A|M\.?A|Sc|Phil|N\.?P|P\.?H)|(?:Ed|Psy|Th)\.? ?D)\.?$/i, 'Ph.D. Thesis'],
] as const;

/** The kind of a thesis by what it is called. */
export const degreeIn = (text: string): string | undefined =>
  degrees.find(([degree]) => degree.test(text))?.[1];
