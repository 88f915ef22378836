import {
  Html,
  type HtmlContent,
  joinClasses,
  joinHtml,
  markTerms,
  type PubTypeId,
  renderTitle,
  span,
  toHtml,
  yearOf,
} from '@reflorium/shared';
import { getCitedByCount } from '../labels';
import { foreignSearch, type RenderOptions, type ViewRecord } from './viewRecord';

type Container = (record: ViewRecord) => HtmlContent;

const none: Container = () => '';

/** In what a work of a type appeared, where that is no journal. */
const containers = new Map<PubTypeId | undefined, Container>([
  ['RF_CONFERENCE_PAPER', ({ booktitle }) => booktitle && renderTitle(booktitle)],
  ['RF_WEBSITE', ({ booktitle }) => booktitle && renderTitle(booktitle)],
  ['RF_BOOK_CHAPTER', ({ booktitle }) => booktitle && renderTitle(booktitle)],
  ['RF_THESIS', ({ school }) => school],
  ['RF_MANUSCRIPT', ({ series }) => series],
  ['RF_ARTWORK', ({ institution }) => institution],
  ['RF_REPORT', ({ institution }) => institution],
]);

/** These appear by themselves. */
const standsAlone: readonly PubTypeId[] = [
  'RF_LETTER',
  'RF_MAP',
  'RF_STANDARD',
  'RF_FIGURE',
  'RF_PRESENTATION',
  'RF_COMPUTER_PROGRAM',
  'RF_MANUAL',
  'RF_PERSONAL_COMMUNICATION',
  'RF_UNPUBLISHED',
  'RF_MISC',
];
for (const type of standsAlone) containers.set(type, none);

/** The address may be broken after each stop, slash and underscore. */
const breakAddress = (address = ''): Html => joinHtml(address.split(/(?<=[./_])/), new Html('<wbr>'));

/** What stands in the place of a container where there is none. */
const substitutes = new Map<PubTypeId | undefined, Container>([
  ...standsAlone.map((type) => [type, none] as const),
  ['RF_WEBSITE', ({ url }) => breakAddress(url?.[0])],
  ['RF_BILL', ({ legislative_body }) => legislative_body],
]);

export function formatJournal(record: ViewRecord, options: RenderOptions = {}): Html {
  const container = containers.get(record.pubtype) ?? (({ journal }: ViewRecord) => journal);
  return markTerms(new Html(toHtml(container(record))), options);
}

export const formatYear = (record: ViewRecord, options: RenderOptions = {}): Html =>
  markTerms(new Html(toHtml(yearOf(record))), options);

export function formatCitedBy(record: ViewRecord): Html {
  const count = getCitedByCount(record);
  return new Html(count === null ? '' : toHtml(`cited by ${count}`));
}

/** Rows and the add-on say it elsewhere, and what is cited has its place in the document. */
function sourceNote(record: ViewRecord, options?: RenderOptions): HtmlContent {
  const search = foreignSearch(record);
  const isElsewhere = !options || ['citation-grid-view', 'addon'].includes(options.renderType ?? '');
  if (!search || record.cite_alias || isElsewhere) return '';
  return span('rf-paper-panel-source', ` from ${search}`);
}

const spanIfAny = (names: string, content: HtmlContent) => toHtml(content) && span(names, content);

/** In what the work appeared, when, where it was found and how often it is cited. */
export function formatReferenceLine(record: ViewRecord, options?: RenderOptions): Html {
  const container = toHtml(formatJournal(record, options)) || toHtml(record.publisher);
  const substitute = substitutes.get(record.pubtype);
  const isMissing = !container && !substitute;
  const missing = record.pubtype === 'RF_BOOK' ? 'No publisher' : 'No journal';
  const shown = new Html(container || toHtml(substitute ? substitute(record) : missing));
  const classes = (name: string) => joinClasses(name, isMissing && 'rf-paper-panel-empty');
  const appeared = joinHtml(
    [
      spanIfAny(classes('rf-paper-panel-journal'), shown),
      spanIfAny(classes('rf-paper-panel-year'), formatYear(record, options)),
    ],
    ', ',
  );
  const found = joinHtml(
    [sourceNote(record, options), spanIfAny('rf-paper-panel-citedby', formatCitedBy(record))],
    span('rf-paper-panel-sep', '|'),
  );
  return new Html(`${appeared.text} ${found.text}`.trimEnd().replace(/\s+/g, ' '));
}
