import type { AuthorName } from '@reflorium/shared';
import { autoClean as cleanName } from '../../library/authors';
import { attribute, child, type Element, select } from '../../runtime/tree';
import { textIn } from '../reader/xmlText';
import { type Draft, type Finder, isValid } from './draft';

export const affiliationsIn = (elements: readonly Element[]) => elements.map(textIn).filter(Boolean);

function readPerson(element: Element): AuthorName {
  const part = (name: string) => textIn(child(element, name));
  const identifier = child(element, 'Identifier');
  const isOrcid = identifier && attribute(identifier, 'Source') === 'ORCID';
  const members = {
    first: part('ForeName'),
    last: part('LastName'),
    initials: part('Initials'),
    collective: part('CollectiveName'),
    jr: part('Suffix'),
    orcid: isOrcid ? textIn(identifier).replace(/^https?:\/\/orcid\.org\//i, '') : '',
    affiliation: affiliationsIn(select('Affiliation', element)).join('; '),
  };
  const name: AuthorName = Object.fromEntries(Object.entries(members).filter(([, text]) => text));
  cleanName(name);
  return name;
}

/** The paths of persons, the best one first. The persons of a chapter come before those of its book. */
const personPaths = {
  author: [
    'Article AuthorList[Type=authors] Author',
    'BookDocument > AuthorList[Type=authors] Author',
    'BookDocument AuthorList[Type=authors] Author',
    'Article AuthorList Author',
  ],
  editor: [
    'MedlineCitation AuthorList[Type=editors] Author',
    'Book AuthorList[Type=editors] Author',
    'BookDocument AuthorList[Type=editors] Author',
  ],
};

export function parseAuthors(record: Draft, find: Finder): void {
  for (const field of ['author', 'editor'] as const) {
    const elements = personPaths[field].map(find).find(({ length }) => length > 0) ?? [];
    const names = elements.filter(isValid).map(readPerson);
    if (names.length > 0) record[field] = names;
  }
}
