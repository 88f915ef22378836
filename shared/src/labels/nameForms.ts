import type { AuthorName } from '../reference/types';

const joined = (...parts: readonly (string | undefined)[]) => parts.filter(Boolean).join(' ');

export const givenNames = ({ first, initials }: AuthorName): string | undefined => first || initials;

/** An unnamed rest of a list: "et al." */
export const isOthers = (name: AuthorName): boolean => name.collective === 'others';

/** The text that the editor reads back as the same name. In braces it can't be taken apart: {García Márquez} */
function editorText(name: AuthorName): string {
  const family = joined(name.last, name.jr);
  if (name.last && givenNames(name)) return `${family}, ${givenNames(name)}`;
  const text = family || givenNames(name) || '';
  return text === name.last && !/\s/.test(text) ? text : text && `{${text}}`;
}

/** How a person's name is written. */
const nameForms = {
  display: ({ last, jr, initials }: AuthorName) => joined(last, jr, initials),
  serialize: editorText,
  forDiff: (name: AuthorName) => joined(givenNames(name), ',', name.last, ',', name.jr),
  full: (name: AuthorName) => joined(givenNames(name), name.last, name.jr),
  last: ({ last = '' }: AuthorName) => last,
  firstlast: ({ first, last }: AuthorName) => joined(first, last),
};

export type NameForm = keyof typeof nameForms;

/** A name in one of the forms. One that is not known writes no persons. */
export function nameText(name: AuthorName, form: string | undefined, others: string): string {
  if (name.collective) {
    if (form === 'serialize' || form === 'forDiff') return `{${name.collective}}`;
    return isOthers(name) ? others : name.collective;
  }
  return form && Object.hasOwn(nameForms, form) ? nameForms[form as NameForm](name) : '';
}

/** A name as it stands by itself, or nothing. */
export const getPersonName = ({ first, last, initials, collective }: AuthorName): string | undefined =>
  (last && (first || initials) ? joined(first || initials, last) : collective || last) || undefined;
