import type { WindowType } from '../../window/common/state';

/** Which window this page is in. The back end says it in the page's address. */
export const RENDERER_WINDOW_TYPE: WindowType =
  new URLSearchParams(location.search).get('windowType') === 'MODAL' ? 'MODAL' : 'MAIN';
