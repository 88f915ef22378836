import type { Pub } from '@reflorium/shared';
import { OpenLibrary as ItemReader } from '../../format/sites';
import { isObject } from '../../runtime/objects';
import { serviceUrl } from '../../services';
import { AbstractPlugin, Failure, jsonIn } from '../base';

/** A work that a search has found, with what its editions have between them. */
interface Found {
  title?: string;
  subtitle?: string;
  num_pages?: number;
  edition_count?: number;
  author_name?: readonly string[];
  isbn?: readonly string[];
  lccn?: readonly string[];
  publisher?: readonly string[];
  publish_place?: readonly string[];
  publish_date?: readonly string[];
}

const named = (names: readonly string[]) => names.map((name) => ({ name }));

/** Whether publisher, place and date belong to one edition. */
function isOneEdition({
  edition_count,
  publisher = [],
  publish_place = [],
  publish_date = [],
}: Found): boolean {
  if (edition_count === 1) return true;
  const places = publish_place.length;
  return publisher.length === publish_date.length && (places === 0 || places === publisher.length);
}

/** A work as the service writes the books that it is asked for by number. */
function toItem(found: Found) {
  const { isbn = [], lccn = [], publisher = [], publish_place = [], publish_date = [] } = found;
  const edition = isOneEdition(found) && {
    ...(publisher.length > 0 && { publishers: named(publisher) }),
    ...(publish_place.length > 0 && { publish_places: named(publish_place) }),
    ...(publish_date.length > 0 && { publish_date: publish_date[0] }),
  };
  return {
    title: found.title,
    ...(found.subtitle && { subtitle: found.subtitle }),
    ...(found.num_pages && { number_of_pages: found.num_pages }),
    authors: named(found.author_name ?? []),
    identifiers: {
      isbn_10: isbn.filter(({ length }) => length === 10),
      isbn_13: isbn.filter(({ length }) => length !== 10),
      ...(lccn.length > 0 && { lccn: lccn.slice(0, 1) }),
    },
    ...edition,
  };
}

const readItems = (items: object): Pub[] => new ItemReader().syncRead(items);

/** Finds books by words, by ISBN or by their number at the Library of Congress. */
export const OpenLibrary = AbstractPlugin.extend({
  query: '',
  collectedDocs: [] as readonly Found[],

  getDescription: () => 'OpenLibrary',

  async countHits(query: string): Promise<number> {
    this.query = query;
    const words = encodeURIComponent(query).replaceAll('%20', '+');
    const reply = await this.ask({ url: serviceUrl('bookCatalogue', `search.json?q=${words}`) });
    const answer = reply.status === 'success' && jsonIn(reply);
    if (!isObject(answer) || !answer.numFound || !Array.isArray(answer.docs) || answer.docs.length === 0) {
      throw new Failure('OpenLibrary query failed', 0);
    }
    this.collectedDocs = (answer.docs as Found[]).filter(({ author_name }) => author_name);
    return this.collectedDocs.length;
  },

  async readPage(): Promise<Pub[]> {
    if (this.collectedDocs.length === 0) throw new Failure('No pubs from Open Library');
    return readItems(Object.fromEntries(this.collectedDocs.map((found, at) => [`TMP${at}`, toItem(found)])));
  },

  async findRecord({ isbn, lccn }: Pub): Promise<Pub> {
    const key = isbn ? `ISBN:${isbn}` : lccn && `LCCN:${lccn}`;
    if (!key) throw new Failure('No ISBN provided for Open Library match');
    const query = `bibkeys=${encodeURIComponent(key).replace('%3A', ':')}&jscmd=data&format=json`;
    const reply = await this.ask({ url: serviceUrl('bookCatalogue', `api/books?${query}`) });
    const answer = jsonIn(reply);
    if (reply.status !== 'success' || !isObject(answer)) throw new Failure('No match against Open Library');
    const [found] = readItems(answer);
    if (!found) throw new Failure('No Open Library results found!');
    return found;
  },
});
