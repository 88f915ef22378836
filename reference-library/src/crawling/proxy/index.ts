export { type DeproxifyResult, deproxify, isProxied, proxify, proxifyIfNeeded } from './deproxify';
export { getDomain, type ProxyDomain } from './domain';
export { isLoggedOut, isUnsupportedUrl } from './loggedOut';
export { getLoginUrl, getUrlFromLoginUrl, inferLoginUrl, isLoginUrl } from './login';
export { getTldMatchBoundaries, TLDs } from './topLevelDomains';
