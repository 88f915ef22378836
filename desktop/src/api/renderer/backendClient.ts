import { crossFetch } from '../../crossFetch/renderer/crossFetch';
import { store } from '../../store/renderer/store';
import { createApi } from '../common/createApi';

/** This page's client of the service. */
export const { backendClient } = createApi({
  fetch: crossFetch,
  store: { getState: () => store.getState(), dispatch: (action) => store.dispatch(action) },
});
