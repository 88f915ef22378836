import type { Pub } from '@reflorium/shared';
import { extractISBNs } from '../../runtime/identifiers';
import { isString } from '../../runtime/objects';
import { addXref } from '../links/additions';
import { normalForms } from '../links/identifiers';
import { services } from '../links/services';

interface Identifier {
  /** Finds it in an address. */
  inLink: RegExp;
  /** What a value must look like to be one. */
  form: RegExp;
}

const identifiers: Readonly<Record<keyof typeof normalForms, Identifier>> = {
  doi: { inLink: /doi\.org\/(10\.\d+(?:\/|%2F).+)/is, form: /^(?=.{9})10\.\d{4,5}\/\S+/ },
  pmid: { inLink: services.pmid.inLink, form: /^\d+(?!\S)/ },
  pmc: { inLink: services.pmc.inLink, form: /^(?:PMC\d{2,}|\S{5,}$)/i },
  zbl: { inLink: /zbmath\.org\/\?q=an:(.+)/i, form: /^\S{3,}$/ },
  mr: { inLink: /ams\.org\/mathscinet-getitem\?mr=(.+)/i, form: /^\S{3,}$/ },
};

const fields = Object.keys(identifiers) as (keyof typeof identifiers)[];

/** Brings identifiers into their normal form. What is none gives way to the first one that the addresses hold. */
export function takeIdentifiers(pub: Pub): void {
  for (const field of fields) {
    const { inLink, form } = identifiers[field];
    const read = (text: string | undefined) => {
      const value = normalForms[field](text ?? '');
      // These two are written without blanks, so what follows one is something else.
      return form.exec(field === 'doi' || field === 'pmid' ? value : value.replace(/\s/g, ''))?.[0];
    };
    const links = (pub.url ?? []).flatMap((link) => inLink.exec(link)?.[1] ?? []);
    const value = read(pub[field]) ?? read(links[0]);
    if (value) pub[field] = value;
    else delete pub[field];
  }
  if (pub.associated_doi) addXref(pub, { type: 'article', doi: pub.associated_doi });
}

const withHyphens = (text: string) => text.replace(/\p{Pd}/gu, '-');

const readIssn = (text: string) =>
  withHyphens(text)
    .replace(/\s/g, '')
    .replace(/^(\d{4})(\d{3}[\dX])$/i, '$1-$2');

/** The first valid number in its long form. A short one with a slip in it stays: it may be printed so. */
function readIsbn(text: string): string | undefined {
  const written = withHyphens(text);
  const whole = written.replace(/\s/g, '');
  const options = { normalize: true, convert: true };
  const [isbn] = [...extractISBNs(written, options), ...extractISBNs(whole, options)];
  return isbn ?? /^\d{9}[\dX]$/i.exec(whole)?.[0];
}

/** Keeps up to two different numbers of each kind. Some formats give both in a list. */
export function cleanSerialNumbers(pub: Pub): void {
  for (const [field, other, read] of [
    ['issn', 'issn_alt', readIssn],
    ['isbn', 'isbn_alt', readIsbn],
  ] as const) {
    const given: unknown[] = [pub[field], pub[other]].flat();
    const [first, second] = new Set(given.filter(isString).flatMap((text) => read(text) || []));
    delete pub[field];
    delete pub[other];
    if (first) pub[field] = first;
    if (second) pub[other] = second;
  }
}
