/** What tags mean in the volume of a conference, whose type code is CONF. */
export const proceedingsTags = [
  ['T2', 'conference'],
  ['T3', 'series'],
  ['A2', 'editor'],
  ['A3', 'series_editor'],
  ['DA', 'conference_date'],
] as const;
