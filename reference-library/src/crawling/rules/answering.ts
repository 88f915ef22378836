import type { Pub } from '@reflorium/shared';
import { host } from '../../host';
import { type RequestOptions, request } from '../../runtime/ajax';
import { parseHtml, select, textOf } from '../../runtime/tree';
import type { MetaDriverResult, RuleFunction } from './types';

/** What came of a search for a page's reference. */
export type Finding = MetaDriverResult | { error: string } | undefined;

/** A rule's function out of one that looks for the reference. It answers once, also when the search fails. */
export const answering =
  (find: (page: string, address: string) => Promise<Finding>): RuleFunction =>
  (page, address, done) => {
    find(page, address)
      .catch((error): Finding => {
        host.reportError(error);
        return undefined;
      })
      .then((found) => {
        if (found && 'error' in found) done(undefined, found.error);
        else done(found);
      })
      // The caller's own failure, which nobody else would hear of.
      .catch(host.reportError);
  };

/** What another rule's function finds. */
export const ask = (rule: RuleFunction, page: string, address: string): Promise<Finding> =>
  new Promise((resolve) => {
    rule(page, address, (result, error) => resolve(error ? { error } : result));
  });

export const resultOf = (pub: Pub | undefined): MetaDriverResult | undefined => pub && { pub };

/** The text of all elements that a selector finds in a page. */
export const textIn = (selector: string, page: string): string =>
  select(selector, parseHtml(page)).map(textOf).join('');

/** The first reference that a reader finds. What it fails at holds none. */
export function readFirst(format: 'Bibtex' | 'EndNote' | 'HTML' | 'Ris', text: string): Pub | undefined {
  const reader = host.library?.format[format] as { syncRead(text: string): Pub[] } | undefined;
  try {
    return reader?.syncRead(text)[0];
  } catch {
    return undefined;
  }
}

interface Fetched {
  succeeded: boolean;
  /** The answer, or what a request that failed gave in its place. JSON is a value already. */
  body: unknown;
  text: string;
}

export const load = (options: RequestOptions): Promise<Fetched> =>
  new Promise((resolve) => {
    request({
      ...options,
      callback(body, status) {
        resolve({ succeeded: status === 'success', body, text: typeof body === 'string' ? body : '' });
      },
    });
  });

/** Sends a form's values, as the site's own page would. */
export const post = (url: string, values: Record<string, string>): Promise<Fetched> =>
  load({
    url,
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    params: new URLSearchParams(values).toString(),
  });

/** Has a page converted by a target that the host brings, made afresh for it. */
export function convert(
  target: 'Default' | 'Newspapers',
  page: string,
  address: string,
): Promise<Pub | undefined> {
  const Target = host.targets?.[target];
  if (!Target) return Promise.resolve(undefined);
  return new Promise((resolve) => {
    new Target().convert(page, address, undefined, (pub) => resolve(pub ?? undefined));
  });
}
