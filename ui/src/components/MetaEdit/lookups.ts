import { type EditorFieldName, filterElasticStopWords, isObject } from '@reflorium/shared';

/** A journal or a publisher that the metadata search service knows. */
export interface LookupHit {
  title?: string;
  abbr?: string;
  issn?: string;
  issn_alt?: string;
  name?: string;
  address?: string;
}

type HitKey = keyof LookupHit;

interface LookupRules {
  endpoint: 'journal' | 'publisher';
  /** Where the field's own value stands in a hit, the best place first. */
  own: readonly HitKey[];
  /** What the option shows, and below it. */
  shown: readonly HitKey[];
  below: HitKey;
  /** The fields that a chosen hit fills too. */
  linked: readonly (readonly [field: EditorFieldName, key: HitKey])[];
}

const issnRules: LookupRules = {
  endpoint: 'journal',
  own: ['issn'],
  shown: ['issn'],
  below: 'title',
  linked: [
    ['journal', 'abbr'],
    ['journalfull', 'title'],
  ],
};

const bothIssns = [
  ['issn', 'issn'],
  ['issn_alt', 'issn_alt'],
] as const;

const publisherRules = (address: EditorFieldName): LookupRules => ({
  endpoint: 'publisher',
  own: ['name'],
  shown: ['name', 'title'],
  below: 'address',
  linked: [[address, 'address']],
});

const rules = new Map<EditorFieldName, LookupRules>([
  [
    'journal',
    {
      endpoint: 'journal',
      own: ['abbr', 'title'],
      shown: ['abbr', 'title'],
      below: 'title',
      linked: [['journalfull', 'title'], ...bothIssns],
    },
  ],
  [
    'journalfull',
    {
      endpoint: 'journal',
      own: ['title', 'abbr'],
      shown: ['title'],
      below: 'abbr',
      linked: [['journal', 'abbr'], ...bothIssns],
    },
  ],
  ['issn', issnRules],
  ['issn_alt', issnRules],
  ['publisher', publisherRules('address')],
  ['original_publisher', publisherRules('original_address')],
]);

const rulesOf = (field: EditorFieldName) => rules.get(field) ?? rules.get('journal')!;
const firstOf = (hit: LookupHit, keys: readonly HitKey[]) => keys.map((key) => hit[key]).find(Boolean) ?? '';

/** The text that stands for a hit in the field, and what is told of it on a second line. */
export const getValue = (field: EditorFieldName, hit: LookupHit): string =>
  firstOf(hit, rulesOf(field).shown);
export const getSubValue = (field: EditorFieldName, hit: LookupHit): string | undefined =>
  hit[rulesOf(field).below];

/** What a chosen hit writes: the field itself, unless the hit says nothing of it, and all fields that go with it. */
export function getFilledFields(
  field: EditorFieldName,
  hit: LookupHit,
): (readonly [EditorFieldName, string])[] {
  const { own, linked } = rulesOf(field);
  const value = firstOf(hit, own);
  return [
    ...(value ? [[field, value] as const] : []),
    ...linked.map(([name, key]) => [name, firstOf(hit, key === 'abbr' ? ['abbr', 'title'] : [key])] as const),
  ];
}

const hasIssn = (text: string) => /\d{3}[\da-z]-\d{3}[\da-z]/i.test(text);

export interface LookupPlace {
  vexaUrl: string;
  lang: string;
  loc: string;
}

/** The address that knows more of what was typed, if it is worth asking. */
export function getLookupAddress(
  field: EditorFieldName,
  text: string,
  { vexaUrl, lang, loc }: LookupPlace,
): string | undefined {
  if (text.length < 3 || !filterElasticStopWords(text)) return undefined;
  const isIssn = field === 'issn' || field === 'issn_alt';
  if (isIssn && !hasIssn(text)) return undefined;
  const { endpoint } = rulesOf(field);
  const query = new URLSearchParams({
    [isIssn ? 'issn' : 'q']: text,
    ...(endpoint === 'publisher' && { lang, loc }),
  });
  return `${vexaUrl}/lookup/${endpoint}?${query}`;
}

const hitKeys: readonly HitKey[] = ['title', 'abbr', 'issn', 'issn_alt', 'name', 'address'];

function readHit(hit: Record<string, unknown>): LookupHit {
  const texts = hitKeys.filter((key) => typeof hit[key] === 'string').map((key) => [key, hit[key]]);
  return Object.fromEntries(texts);
}

/** The hits of an answer, whatever the service has sent. */
export const readHits = (answer: unknown): LookupHit[] =>
  isObject(answer) && Array.isArray(answer.hits) ? answer.hits.filter(isObject).map(readHit) : [];
