import type { AuthorName } from '@reflorium/shared';
import { extendIf } from '../../runtime/objects';
import { removeControlChars } from '../../runtime/strings';
import { isKeyOf } from '../tables';

export interface NameFormat {
  /** Form of each name: a key of `nameForms`; any other writes no persons. */
  output?: keyof typeof nameForms | (string & {});
  /** Between the names of a list. */
  delim?: string;
  /** Before each name; "{_id}" in it becomes the name's id. */
  prefix?: string;
  suffix?: string;
  /** When it is set, each name of a list stands between the two wraps. */
  prefixWrap?: string;
  suffixWrap?: string;
  /** Writes the first of more than two names and "et al." */
  etAl?: boolean;
  includeItalics?: boolean;
  othersString?: string;
}

const defaults = {
  output: 'display',
  delim: ',',
  prefix: '',
  suffix: '',
  prefixWrap: '',
  suffixWrap: '',
  etAl: false,
  includeItalics: true,
  othersString: 'et al.',
} satisfies NameFormat;

const joined = (parts: readonly (string | undefined)[], delimiter = ' ') =>
  parts.filter(Boolean).join(delimiter);

const given = ({ first, initials }: AuthorName) => first || initials;

/** The text that the editor reads back as the same name. In braces it can't be taken apart: {García Márquez} */
function editorText(name: AuthorName): string {
  const family = joined([name.last, name.jr]);
  if (name.last && given(name)) return `${family}, ${given(name)}`;
  const text = family || given(name) || '';
  return text === name.last && !/\s/.test(text) ? text : text && `{${text}}`;
}

/** How a person's name is written. */
const nameForms = {
  display: ({ last, jr, initials }: AuthorName) => joined([last, jr, initials]),
  serialize: editorText,
  forDiff: (name: AuthorName) => joined([given(name), ',', name.last, ',', name.jr]),
  full: (name: AuthorName) => joined([given(name), name.last, name.jr]),
  last: ({ last = '' }: AuthorName) => last,
  firstlast: ({ first, last }: AuthorName) => joined([first, last]),
};

const isOthers = (name: AuthorName) => name.collective === 'others';

function writeName(name: AuthorName, format: Required<NameFormat>): string {
  const { output, othersString, prefix, suffix } = format;
  let text = '';
  if (name.collective) {
    const inBraces = output === 'serialize' || output === 'forDiff';
    text = inBraces ? `{${name.collective}}` : isOthers(name) ? othersString : name.collective;
  } else if (isKeyOf(nameForms, output)) {
    text = nameForms[output](name);
  }
  const isPlainEtAl = isOthers(name) && othersString === defaults.othersString && /span/i.test(prefix);
  return (isPlainEtAl ? ` <i>${text}</i>` : prefix + text + suffix).replaceAll('{_id}', () => name._id ?? '');
}

/** A name or a list of names as text. Options that are not given are filled into the caller's record. */
export function writeNames(
  names: AuthorName | readonly AuthorName[] | null | undefined,
  options?: NameFormat,
): string {
  const format = options ? (extendIf(options, defaults) as Required<NameFormat>) : defaults;
  if (!names) return '';
  if (!Array.isArray(names)) return writeName(names as AuthorName, format);
  const list = names as readonly AuthorName[];
  const texts = list.map((name) => writeName(name, format));
  const { etAl, includeItalics, prefixWrap, suffixWrap, delim } = format;
  if (etAl) {
    const isShort = list.length < 2 || (list.length === 2 && !isOthers(list[1]!));
    if (isShort) return texts.join(' and ');
    return texts[0] + (includeItalics ? ' <i>et al.</i>' : ' et al.');
  }
  if (prefixWrap) return prefixWrap + texts.join(`${delim}${suffixWrap} ${prefixWrap}`) + suffixWrap;
  return texts.join(delim);
}

export function toBibtex(name: AuthorName): string {
  if (isOthers(name)) return 'others';
  const { collective, last, jr } = name;
  if (!collective && last && given(name)) return joined([last, jr, given(name)], ', ');
  const single = collective || last || given(name);
  return single ? `{${single}}` : '';
}

export function toRis(name: AuthorName): string {
  const { collective, last, jr } = name;
  if (collective) return collective;
  if (last && given(name)) return joined([last, given(name), jr], ', ');
  return last || given(name) ? `${last ?? ''}, ${given(name) ?? ''}` : '';
}

export interface CslName {
  family?: string;
  given?: string;
  suffix?: string;
}

/** The name for CSL-JSON, which has none for et al. */
export function toCSL(name: AuthorName): CslName | null {
  if (isOthers(name)) return null;
  const text = (value: string) => removeControlChars(value);
  if (name.collective) return { family: text(name.collective) };
  const cslName: CslName = {};
  if (name.first || name.initials !== '') cslName.given = text(given(name) ?? '');
  if (name.last) cslName.family = text(name.last);
  if (name.jr) cslName.suffix = text(name.jr);
  if (cslName.given && !cslName.family) {
    cslName.family = cslName.given;
    delete cslName.given;
  }
  removeCommas(cslName, 'given');
  removeCommas(cslName, 'family');
  addPeriods(cslName);
  return cslName;
}

/** Puts a point after every initial of the given names. */
export function addPeriods(cslName: CslName): void {
  if (cslName.given === undefined) return;
  cslName.given = cslName.given
    .split(/\s+/)
    .map((word) => (word.length === 1 ? `${word}.` : word))
    .join(' ');
}

export function removeCommas(cslName: CslName, member: keyof CslName): void {
  if (cslName[member] !== undefined) cslName[member] = cslName[member].replaceAll(',', '');
}
