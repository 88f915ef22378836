import { session } from 'electron';
import { platform } from '../../app/common/platform';
import { getAppVersionWithEnvSuffix } from '../../app/main/paths';
import { composeUserAgent } from '../common/userAgent';

/** Gives the requests of the pages their name. Those of the back end share the session and have theirs. */
export function setPageUserAgent(): void {
  const userAgent = composeUserAgent(getAppVersionWithEnvSuffix(), platform, 'renderer');
  session.defaultSession.webRequest.onBeforeSendHeaders(({ requestHeaders }, proceed) => {
    const name = Object.keys(requestHeaders).find((header) => header.toLowerCase() === 'user-agent');
    if (name && requestHeaders[name]?.startsWith('rf-desktop')) proceed({ requestHeaders });
    else proceed({ requestHeaders: { ...requestHeaders, [name ?? 'User-Agent']: userAgent } });
  });
}
