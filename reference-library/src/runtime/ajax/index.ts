export { type CookieTable, getHostCookieHeader } from './cookies';
export { followRedirects } from './followRedirects';
export { isRefloriumAjax } from './ownServer';
export { getRedirectUrlFromBody, isRedirectUrl } from './redirects';
export { request } from './request';
export type {
  LibraryResponse,
  RequestCallback,
  RequestHandle,
  RequestOptions,
  RequestStatus,
} from './types';
