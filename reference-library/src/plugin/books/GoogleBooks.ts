import type { AuthorName, Pub } from '@reflorium/shared';
import { autoClean } from '../../library/autoClean';
import { parseDate } from '../../library/dates';
import { parseAuthor } from '../../library/parseNames';
import { isObject } from '../../runtime/objects';
import { serviceUrl } from '../../services';
import { AbstractPlugin, Failure, jsonIn, type Reply } from '../base';

/** What the service says of a book. */
interface Volume {
  title?: string;
  subtitle?: string;
  description?: string;
  publishedDate?: string;
  publisher?: string;
  canonicalVolumeLink?: string;
  authors?: readonly string[];
  industryIdentifiers?: readonly { type?: string; identifier?: string }[];
  pageCount?: number;
  language?: string;
}

interface Item {
  volumeInfo?: Volume;
  selfLink?: string;
}

/** A book that is asked for by its number at the service. */
export type BookQuery = Pub & { gbooksId?: string };

const volumes = 'books/v1/volumes';

const itemsOf = (answer: unknown): Item[] =>
  isObject(answer) && Number(answer.totalItems) > 0 && Array.isArray(answer.items) ? answer.items : [];

const readName = (text: string) => parseAuthor(text, { familyNameFirst: false });

/** An author may be several, or an organisation. */
function readAuthor(text: string, isOnly: boolean): AuthorName[] {
  if (isOnly && text.includes(',')) return text.split(/,|\sand\s/).map(readName);
  return [/\s(?:on|and|the)\s/.test(text) ? { collective: text } : readName(text)];
}

export function parseJSON(volume: Volume): Pub {
  const { title = '', subtitle, authors = [], industryIdentifiers = [], pageCount } = volume;
  const isbn = industryIdentifiers.findLast(({ type }) => type === 'ISBN_13')?.identifier;
  const pub: Pub = {
    pubtype: 'RF_BOOK',
    title: subtitle ? `${title}: ${subtitle}` : title,
    abstract: volume.description ?? '',
    publisher: volume.publisher ?? '',
    author: authors.flatMap((text) => readAuthor(text, authors.length === 1)),
    ...(volume.publishedDate && { published: parseDate(volume.publishedDate) }),
    ...(volume.canonicalVolumeLink && { url: [volume.canonicalVolumeLink] }),
    ...(isbn && { isbn }),
    ...(pageCount && { num_pages: String(pageCount) }),
    ...(volume.language && { language: volume.language }),
  };
  autoClean(pub);
  return pub;
}

/** Finds books by words, by their number at the service or by ISBN. */
export const GoogleBooks = AbstractPlugin.extend({
  query: '',

  getDescription: () => 'Google Books',
  parseJSON,

  /** The service isn't asked for its number of hits. */
  async countHits(query: string): Promise<number> {
    this.query = query;
    return 15;
  },

  async readPage(): Promise<Pub[]> {
    const query = `?maxResults=10&q=${encodeURIComponent(this.query)}`;
    const reply = await this.ask({ url: serviceUrl('bookSearch', volumes + query) });
    const answer = jsonIn(reply);
    if (!isAnswered(reply, answer)) throw new Failure('No output from Google Books');
    const items = itemsOf(answer);
    if (items.length === 0) throw new Failure('No pubs from Google Books');
    return items.map(({ volumeInfo = {} }) => this.parseJSON(volumeInfo));
  },

  async findRecord({ gbooksId, isbn }: BookQuery): Promise<Pub> {
    if (!gbooksId && !isbn) throw new Failure('No ISBN provided for Google Books match');
    const path = gbooksId
      ? `/${encodeURIComponent(gbooksId)}`
      : `?maxResults=1&q=isbn:${encodeURIComponent(isbn ?? '')}`;
    const reply = await this.ask({ url: serviceUrl('bookSearch', volumes + path) });
    const answer = jsonIn(reply);
    if (!isAnswered(reply, answer)) throw new Failure('No match against Google Books');
    const { volumeInfo } = answer as Item;
    if (volumeInfo) return this.parseJSON(volumeInfo);
    const [item] = itemsOf(answer);
    if (!item) throw new Failure('No Google Books results found!');
    return this.parseJSON((await this.readWhole(item)) ?? item.volumeInfo ?? {});
  },

  /** A list of hits has less of a book than its own entry. */
  async readWhole({ selfLink }: Item): Promise<Volume | undefined> {
    if (!selfLink) return undefined;
    const reply = await this.ask({ url: selfLink });
    const answer = jsonIn(reply);
    return isAnswered(reply, answer) ? ((answer as Item).volumeInfo ?? {}) : undefined;
  },
});

const isAnswered = ({ status }: Reply, answer: unknown) => status === 'success' && isObject(answer);
