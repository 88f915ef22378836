import { decodeEntities, escapeLooseAmpersands, type Pub, readFields } from '@reflorium/shared';
import { purifyPubObject, traverse } from '../../runtime/sanitizer';
import type { HighlightOptions } from '../highlight';

/** The view of a reference that is wanted. Any other name gives its plain label. */
export type RenderType =
  | 'autocomplete'
  | 'citation-grid-view'
  | 'citation-details'
  | 'pubview-error'
  | 'addon'
  | 'pubmed'
  | 'word'
  | 'citvexa';

export interface RenderOptions extends HighlightOptions {
  renderType?: RenderType | (string & {});
  /** A click on the title opens and closes the abstract. */
  includeActions?: boolean;
  /** More classes of a grid row. */
  extraClasses?: readonly string[];
  /** Whether support can be reached from here. */
  isExtensionAvailable?: boolean;
  /** What went wrong, as HTML. */
  errorMessage?: string;
}

/** Where a record's metadata came from. */
export interface RecordSource {
  quick_result_plugin?: string;
  quick_result_status?: string;
  /** The library holds the work already. */
  _existing_pub_data?: unknown;
}

/** A record with what views put on it. */
export type ViewRecord = Pub & {
  titleDisplay?: string;
  abstractDisplay?: string;
  addedToCitation?: unknown;
  addingToCitation?: unknown;
  view_pdf_context_open?: number;
  /** Results from the user's own library say "local". */
  _searchSource?: string;
};

export const sourceOf = ({ source }: ViewRecord): RecordSource => source ?? {};

/** The search that found the record elsewhere than in the user's library. */
export const foreignSearch = (record: ViewRecord): string | undefined =>
  record._searchSource === 'local' ? undefined : sourceOf(record).quick_result_plugin;

/** A copy for a view to write to. Its texts are as they are read, without markup that their fields don't have. */
export function toViewRecord(record: Pub): ViewRecord {
  const clean = purifyPubObject(traverse(record, {}, escapeLooseAmpersands));
  return readFields(traverse(clean, {}, decodeEntities));
}
