import { checkValidityOfISSN } from '@reflorium/shared';
import { readPageDate } from '../reader/pageDates';
import { addIsbns, type DateParts } from '../reader/rules';
import type { Draft, Reading } from './draft';
import { readNames } from './names';

/** How a field takes the values of a tag. */
type Rule = (reading: Reading, values: readonly string[], tag: string) => void;

/**
 * Whether to ignore a list of creators or contributors. The longer list names the authors, but the only creator of a
 * thesis is always its author.
 */
function isOutnumbered({ draft, values }: Reading, tag: string): boolean {
  const count = (name: string) => values.get(name)?.length ?? 0;
  const creators = count('DC.CREATOR');
  const contributors = count('DC.CONTRIBUTOR');
  if (tag === 'DC.CREATOR') return draft.pubtype !== 'RF_THESIS' && contributors > creators;
  if (tag !== 'DC.CONTRIBUTOR') return false;
  return draft.pubtype === 'RF_THESIS' ? creators === 1 : creators > contributors;
}

const names =
  (field: 'author' | 'editor'): Rule =>
  (reading, values, tag) => {
    if (isOutnumbered(reading, tag)) return;
    const isByline = tag === 'BODY_AUTHORS';
    if (isByline && reading.hasCitedAuthors) return;
    const found = readNames(values, tag, reading.values.get('OG:SITE_NAME')?.[0]);
    reading.draft[field].push(...found);
    if (isByline && found.length > 0) reading.hasBylineAuthors = true;
  };

/** Returns the most complete date. */
const bestDate = (values: readonly string[]): DateParts | undefined =>
  values
    .flatMap((value) => readPageDate(value) ?? [])
    .reduce<DateParts | undefined>(
      (best, date) => (best && Object.keys(date).length <= Object.keys(best).length ? best : date),
      undefined,
    );

const date =
  (field: 'published' | 'conference_date' | 'filed'): Rule =>
  (reading, values, tag) => {
    const found = bestDate(values);
    if (!found) return;
    const completesOnlineDate = reading.lastDateTag === 'CITATION_ONLINE_DATE' && found.day;
    if (reading.draft[field] && !completesOnlineDate) return;
    reading.draft[field] = found;
    reading.lastDateTag = tag;
  };

function findIdentifier(draft: Draft, value: string): string | undefined {
  if (/(?:dx\.)?doi\.org\/10\./i.test(value) || /^(?:doi:)?10\.\d{4,}\//i.test(value)) return value;
  const [, named] = /^info:doi\/((?:doi:)?10\.\d{4,}\/.+)/i.exec(value) ?? [];
  if (named) return named;
  if (/https?:\/\//.test(value)) draft.url.push(value);
  else if (/urn:isbn:[\dx]/i.test(value)) addIsbns(draft, value);
  else {
    const [within] = /10\.\d{4,}\/\S+/.exec(value) ?? [];
    if (!within && draft.pubtype === 'RF_PATENT') draft.patent_number = value;
    return within;
  }
  return undefined;
}

const identifier =
  (field: 'doi' | 'associated_doi'): Rule =>
  ({ draft }, values) => {
    for (const value of values) {
      const found = findIdentifier(draft, value);
      if (!found) continue;
      if (!draft[field]) draft[field] = found;
      else if (/arxiv/i.test(found) && draft.doi) {
        draft.associated_doi = draft.doi;
        draft.doi = found;
      }
    }
  };

const readIssn = (value: string) =>
  checkValidityOfISSN(value.replace(/^E?ISSN-?:?\s*/i, '').replace(/(?<!\s)\s*-\s*/g, '-'));

const secondsOf: Readonly<Record<string, number>> = { H: 3600, M: 60, S: 1 };

/** Returns the seconds of a duration such as "PT1H30M". */
function readDuration(value: string): string {
  const text = value.replace(/^PT/i, '');
  const parts = text.matchAll(/(?<!\d)(\d+)([HMS])/g);
  const total = [...parts].reduce((sum, [, count, unit]) => sum + Number(count) * secondsOf[unit!]!, 0);
  return total > 0 ? `${total} sec` : text;
}

const pictures: Rule = (reading, values, tag) => {
  const level = Number(/^LINKICON:(\d)$/.exec(tag)?.[1] ?? Number.NaN);
  if (level <= reading.iconLevel) return;
  if (level) reading.iconLevel = level;
  reading.draft.imageurl.push(...values);
};

const authoritativeAbstracts = new Set(['DCTERMS.ABSTRACT', 'EPRINTS.ABSTRACT']);

export const isAuthoritativeAbstract = (tag: string): boolean => authoritativeAbstracts.has(tag);

const rules = new Map(
  Object.entries<Rule>({
    author: names('author'),
    editor: names('editor'),
    published: date('published'),
    conference_date: date('conference_date'),
    filed: date('filed'),
    doi: identifier('doi'),
    associated_doi: identifier('associated_doi'),
    url: ({ draft }, values) => draft.url.push(...values),
    keywords: ({ draft }, values) => draft.keywords.push(...values),
    imageurl: pictures,
    isbn: ({ draft }, values) => addIsbns(draft, values.join(' ')),
    issn: ({ draft }, values) => draft.issn.push(...values.map(readIssn).filter(Boolean)),
    issn_alt({ draft }, [value = '']) {
      const issn = readIssn(value);
      if (issn) draft.issn_alt = issn;
    },
    abstract(reading, [value = ''], tag) {
      const isAuthoritative = isAuthoritativeAbstract(tag);
      if (!isAuthoritative && (reading.hasAbstract || value.length <= reading.draft.abstract.length)) return;
      reading.draft.abstract = value;
      reading.hasAbstract ||= isAuthoritative;
    },
    eprintsschool({ draft }, [value]) {
      if (draft.pubtype === 'RF_THESIS') draft.school = value;
    },
    pmc({ draft }, [value = '']) {
      const [, digits] = /oai:pubmedcentral\.nih\.gov:(\d+)/i.exec(value) ?? [];
      draft.pmc = digits ? `PMC${digits}` : value;
    },
    arxivid({ draft }, [value = '']) {
      draft.arxivid = /oai:arXiv\.org:(.*)/is.exec(value)?.[1] ?? value;
    },
    pmid({ draft }, [value = '']) {
      if (value.length >= 3) draft.pmid = value;
    },
    running_time({ draft }, [value = '']) {
      draft.running_time = readDuration(value);
    },
    language_tmp(reading, [value = '']) {
      reading.pageLanguage = value;
    },
  }),
);

/** Fills the field of a tag. A field without a rule takes the first value. */
export function fillField(reading: Reading, field: string, values: readonly string[], tag: string): void {
  const rule = rules.get(field);
  if (rule) rule(reading, values, tag);
  else Object.assign(reading.draft, { [field]: values[0] });
}
