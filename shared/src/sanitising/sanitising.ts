import { decodeEntities, escapeLooseAmpersands } from '../text/entities';
import { escapeCharacters } from '../text/htmlElements';
import { escapeUnknownTags } from '../text/tags';

/** What may stay of a text's markup. Without a list of attributes the sanitiser's own holds. */
export interface SanitisingProfile {
  readonly tags?: readonly string[];
  readonly attributes?: readonly string[];
  /** Takes elements away that show nothing. */
  readonly simplifyDOM?: boolean;
}

/** Makes an HTML text safe and leaves only what the profile allows. */
export type HtmlSanitizer = (html: string, profile: SanitisingProfile) => string;

/** The sanitiser of this process. Pages put theirs in when they start; the back end has none. */
export const sanitizer: { clean?: HtmlSanitizer } = {};

const htmlAllowedTags =
  'a i b br sup sub span div p img table col colgroup thead tbody tfoot td tr th h1 h2 h3 h4'.split(' ');

export const modes = {
  textonly: { tags: [] },
  authorextjs: { tags: ['span'], attributes: ['class', 'id', 'style'] },
  titlemarkup: { tags: ['i', 'b', 'sup', 'sub'], attributes: [] },
  extendedmarkup: { tags: htmlAllowedTags },
  notes: { tags: htmlAllowedTags, simplifyDOM: true },
} satisfies Record<string, SanitisingProfile>;

export type SanitisingMode = keyof typeof modes;

/** A copy of a text, list or record with every text in it cleaned. Members without a value are left out. */
export function traverse<T>(value: T, profile: SanitisingProfile, clean: HtmlSanitizer): T {
  const copy = (value: unknown): unknown => {
    if (typeof value === 'string') return clean(value, profile);
    if (typeof value !== 'object' || value === null) return value;
    if (Array.isArray(value)) return value.map(copy);
    if (Object.getPrototypeOf(value) !== Object.prototype) return structuredClone(value);
    const members = Object.entries(value).map(([name, member]) => [name, copy(member)] as const);
    return Object.fromEntries(members.filter(([, member]) => member));
  };
  return copy(value) as T;
}

export function purifySingleString(text: string, profile: SanitisingProfile): string {
  const escaped = escapeUnknownTags(text);
  return sanitizer.clean?.(escaped, profile) ?? escaped;
}

/**
 * A copy with every text cleaned as HTML. The back end has no sanitiser: there only what is no tag is escaped, and
 * whoever shows the text cleans it in the page.
 */
export const purify = <T>(value: T, mode: SanitisingMode): T =>
  traverse(value, modes[mode], purifySingleString);

export { escapeCharacters as escapeHTML };

/** The text without markup, as it is read. In the back end its tags stay, and whoever builds HTML escapes them. */
export const toPlainText = (text: string): string =>
  decodeEntities(purifySingleString(escapeLooseAmpersands(text), modes.textonly));
