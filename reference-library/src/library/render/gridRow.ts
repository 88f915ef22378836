import { div, element, Html, joinClasses, span } from '@reflorium/shared';
import { isIncomplete } from '../labels';
import type { RenderOptions, ViewRecord } from './viewRecord';

const panelClass = (panel: unknown) => Boolean(panel) && `rf-grid-panel-open-${panel}`;

export function getClasses(record: ViewRecord, { extraClasses = [] }: RenderOptions = {}): string {
  const { open_panel, search_open_panel } = record.view_state ?? {};
  return joinClasses(
    'rf-grid-item',
    record.view_context_open === 1 && 'rf-grid-context-open',
    record.view_pdf_context_open === 1 && 'rf-grid-pdf-context-open',
    Boolean(open_panel || search_open_panel) && 'rf-grid-panel-open',
    panelClass(open_panel),
    panelClass(search_open_panel),
    isIncomplete(record) && 'rf-grid-incomplete',
    ...extraClasses,
  );
}

export const grabRegion = (): Html =>
  div('rf-grid-grab', element('span', { class: 'icon', rfTip: 'Drag to add a folder or label' }));

export const starRegion = ({ starred }: ViewRecord): Html =>
  element(
    'span',
    {
      class: joinClasses('rf-grid-star', Boolean(starred) && 'rf-star-filled', 'rf-grid-button'),
      action: 'TOGGLE_STAR',
    },
    span('icon'),
  );

export const selectionTickRegion = (): Html =>
  element(
    'div',
    { class: 'rf-grid-selection-tick rf-grid-button', action: 'TOGGLE_SELECTION' },
    span('icon'),
  );

export const selectionTickOnly = (): Html => div('rf-grid-grabstar-wrap', selectionTickRegion());

export const searchIconRegion = ({ view_state }: ViewRecord): Html =>
  view_state?.search_open_panel === 'snippets' ? div('rf-grid-snippet') : new Html('');
