/** The names of those whose styles everybody calls by their initials. */
const fullNames = new Map([
  ['AMA', 'American Medical Association'],
  ['APA', 'American Psychological Association'],
  ['MLA', 'Modern Language Association'],
  ['PLOS', 'Public Library of Science'],
]);

/** "APA 7th edition" for "American Psychological Association 7th edition". */
export function shortenStyleTitle(title: string): string {
  const [initials, name = ''] = [...fullNames].find(([, name]) => title.startsWith(name)) ?? [];
  return initials ? initials + title.slice(name.length) : title;
}

const initialsOfTitle = new RegExp(`^(?:${[...fullNames.keys()].join('|')})\\b`);

/** The same the other way. Styles that cite in notes get the name that manuals have for that, too. */
export const lengthenStyleTitle = (title: string): string =>
  title
    .replace(initialsOfTitle, (initials) => fullNames.get(initials) ?? initials)
    .replace(/\bnote\b/, 'notes and bibliography');
