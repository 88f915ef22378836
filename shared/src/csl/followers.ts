import { replaceDiacritics } from '../text/folding';
import type { StyleListEntry } from './styleList';

/**
 * Styles that have a name of their own and the rules of another: by the other's id, then by the language that they are
 * written in, which is empty for the other's. A title stands alone where the id follows from it.
 */
export type StyleFollowers = Readonly<
  Record<string, Readonly<Record<string, readonly (string | readonly [title: string, id: string])[]>>>
>;

export interface FollowingStyle extends StyleListEntry {
  /** The id of the style whose rules it has. */
  follows: string;
  locale: string;
}

/** What the public repository calls most styles of this title: "drugs-in-r-and-d". */
const nameOf = (title: string): string =>
  replaceDiacritics(title)
    .toLowerCase()
    .replaceAll('&', 'and')
    .replace(/['’.]/g, '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

export const listFollowers = (followers: StyleFollowers): FollowingStyle[] =>
  Object.entries(followers).flatMap(([follows, byLocale]) =>
    Object.entries(byLocale).flatMap(([locale, rows]) =>
      rows.map((row) => {
        const [title, _id] = typeof row === 'string' ? [row, nameOf(row)] : row;
        return { _id, title, filename: `${_id}.csl`, follows, locale };
      }),
    ),
  );

/** The same the other way. */
export function groupFollowers(styles: readonly FollowingStyle[]): StyleFollowers {
  const groups: Record<string, Record<string, (string | [string, string])[]>> = {};
  for (const { _id, title, follows, locale } of styles) {
    groups[follows] ??= {};
    groups[follows][locale] ??= [];
    groups[follows][locale].push(nameOf(title) === _id ? title : [title, _id]);
  }
  return groups;
}
