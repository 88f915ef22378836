/** What tags mean in the papers of a conference, and in its volume, by their type codes. */
export const conferenceTags = new Map<string, readonly (readonly [tag: string, field: string])[]>([
  ['CPAPER', [['CY', 'conference_location']]],
  [
    'CONF',
    [
      ['T2', 'conference'],
      ['T3', 'series'],
      ['A2', 'editor'],
      ['A3', 'series_editor'],
      ['DA', 'conference_date'],
    ],
  ],
]);
