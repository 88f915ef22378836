import { callback } from '../objects';
import { getRedirectUrlFromBody, isRedirectUrl } from './redirects';
import { request } from './request';
import type { BrowserRequest, RequestHandle } from './types';

/** Follows an address to the page that it ends at, and gives every address met. For a browser's extension. */
export function followRedirects(address: string, done: (addresses: string[]) => void): void {
  const met: string[] = [];
  const asked = new Set<string>();
  const visit = (start: string) => {
    asked.add(start);
    let id: string | undefined;
    let running: RequestHandle | undefined;
    const listen = ({ url, requestId }: BrowserRequest) => {
      if (url === start) id = requestId;
      if (requestId !== id) return;
      met.push(url);
      if (!isRedirectUrl(url)) running?.abort();
    };
    running = request({
      url: start,
      requestListenFn: listen,
      callback(answer, status) {
        const [next] = status === 'success' ? getRedirectUrlFromBody(start, answer) : [];
        // Pages that lead back to one another have no end.
        if (next && !asked.has(next) && !met.includes(next)) visit(next);
        else callback(done, undefined, [met]);
      },
    });
  };
  visit(address);
}
