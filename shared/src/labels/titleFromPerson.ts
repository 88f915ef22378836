import type { PubTypeId } from '../reference/pubTypeIds';
import { getNames } from '../reference/readFields';
import type { Pub } from '../reference/types';
import { getPersonName } from './nameForms';

/** The types of works that are named after a person if they have no title, with the field that has the person. */
const forms = new Map<PubTypeId | undefined, ['author' | 'editor', string]>([
  ['RF_LETTER', ['editor', 'Letter to']],
  ['RF_PERSONAL_COMMUNICATION', ['editor', 'Personal communication with']],
  ['RF_INTERVIEW', ['author', 'Interview with']],
]);

/** Returns the substitute for a missing title, such as "Letter to Max Brod". Returns undefined if there is none. */
export function titleFromPerson(pub: Pub): string | undefined {
  const [field, words] = forms.get(pub.pubtype) ?? [];
  const person = field && getNames(pub, field)[0];
  const name = person && getPersonName(person);
  return name && `${words} ${name}`;
}
