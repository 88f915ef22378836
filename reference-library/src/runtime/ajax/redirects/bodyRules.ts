import { decodeEntities } from '@reflorium/shared';
import { getLoginUrl, inferLoginUrl } from '../../../crawling/proxy';
import { host } from '../../../host';
import { isAtService, type PublicService, serviceUrl } from '../../../services';
import { attribute, parseHtml, selectFirst } from '../../tree';
import type { RequestPurpose } from '../types';

export interface Page {
  /** Without a library proxy. */
  address: string;
  /** As it was asked for, where a proxy served it. */
  proxied?: string;
  body: string;
}

interface Rule {
  /** Whose pages it is for; anybody's when absent. */
  service?: PublicService | readonly PublicService[];
  /** What their addresses hold. */
  address?: RegExp;
  purpose?: RequestPurpose;
  /** Looks at the address alone. */
  needsNoBody?: boolean;
  /** Where the page sends its reader; a relative address is taken from the page's. */
  find(page: Page): string | undefined | (string | undefined)[];
}

/** What a script says. It stands there as it is meant. */
const inScript =
  (pattern: RegExp) =>
  ({ body }: Page) =>
    pattern.exec(body)?.[1];

/** What an attribute of the first such element says. */
const inMarkup =
  (selector: string, name: string) =>
  ({ body }: Page): string | undefined => {
    const element = selectFirst(selector, parseHtml(body));
    return element && attribute(element, name);
  };

const after = (text: string, mark: RegExp): string => {
  const at = text.search(mark);
  return at < 0 ? '' : text.slice(at);
};

/** The address in `content="5; url='…'"`. */
function readRefresh(page: Page): string | undefined {
  if (!/http-equiv/i.test(page.body)) return undefined;
  const content = inMarkup('meta[http-equiv="refresh" i][content*="url" i]', 'content')(page);
  const target = /url\s*=\s*(?:'([^']*)|"([^"]*)|(.*))/is
    .exec(content ?? '')
    ?.slice(1)
    .find(Boolean)
    ?.trim();
  return target && /^(?:\/|http)/i.test(target) ? target : undefined;
}

/** The link hub knows the page on the publisher's platform, or where else it goes. */
function readLinkHub({ body, proxied }: Page): string | undefined {
  const tree = parseHtml(body);
  const readValue = (name: string) => {
    const element = selectFirst(`[name="${name}"]`, tree);
    return element && attribute(element, 'value');
  };
  const platform = readValue("urls['sd']");
  if (platform && isAtService('fullTextPlatform', platform)) return platform;
  const encoded = readValue('redirectURL')?.split('?_returnURL=', 1)[0];
  if (!encoded) return undefined;
  let target = encoded;
  try {
    target = decodeURIComponent(encoded);
  } catch {
    // A percent sign may mean itself.
  }
  const template = proxied && inferLoginUrl(proxied);
  return template ? getLoginUrl(template, `${target.split('?', 1)[0]}?par=ezproxy`) : target;
}

/** The first link after the heading of the links to the full text. */
function readFullTextLink({ body }: Page): string | undefined {
  const text = after(body, /full text links/i);
  const link = /="([^"]+)"/.exec(text)?.[1];
  return link && decodeEntities(link);
}

/** What the host's reader of link resolvers' pages finds. */
const byLinkResolver =
  (kind: 'sfx' | 'serialsSolutions') =>
  ({ address, body }: Page) =>
    host.readLinkResolver?.({ url: address, text: body })[kind]() ?? [];

/** How pages send their readers on. The first rule that finds something counts. */
export const rules: readonly Rule[] = [
  {
    service: 'articleReader',
    address: /articles\/10\./i,
    needsNoBody: true,
    find: ({ address }) => serviceUrl('doiResolver', /articles\/(10\..*)/is.exec(address)![1]),
  },
  {
    address: /\/pt\/re\/lwwgateway\/landingpage/i,
    find(page) {
      const number = inScript(/OvidAN\s*=\s*'([^']+)'/)(page);
      const query = `?T=JS&MODE=ovid&NEWS=n&PAGE=fulltext&D=ovft&SEARCH=${number}.an.`;
      return (
        number && [serviceUrl('publisherPlatform', query), serviceUrl('publisherLinks', `?an=${number}`)]
      );
    },
  },
  {
    find: (page) =>
      page.body.includes('EZproxyCheckBack') ? inScript(/location\.href\s*=\s*"([^"]+)"/)(page) : undefined,
  },
  { address: /fulltext\.do/i, find: ({ body }) => (body.startsWith('http') ? body.trim() : undefined) },
  { service: 'publisherSite', address: /\/doifinder/i, find: inMarkup('[href].articletext', 'href') },
  { service: 'linkHub', find: readLinkHub },
  {
    find({ body }) {
      const target = /URL='([^']+)'/.exec(after(body, /googleJavaScriptRedirect/i))?.[1];
      return target && decodeEntities(target);
    },
  },
  { find: readRefresh },
  { address: /\/plink\b/i, find: inScript(/location\.replace\(\s*'([^']+)'\s*\)/) },
  { service: 'lawLibrary', address: /\/hol/i, find: inScript(/window\.location\s*=\s*"([^"]+)/) },
  { service: 'biomedicalDatabase', address: /\/pubmed/i, purpose: 'PDF', find: readFullTextLink },
  {
    service: ['biomedicalArticles', 'biomedicalDatabase'],
    purpose: 'PDF',
    find: inMarkup('.full-text-links-list a[href]', 'href'),
  },
  { service: 'medicalInsights', purpose: 'PDF', find: inScript(/var\s+journalURL\s*=\s*"([^"]+)"/i) },
  {
    service: 'astrophysics',
    address: /#abs\/arxiv/i,
    find({ address }) {
      const number = /arxiv:(\d+\.\d+)/i.exec(address)?.[1];
      return number && serviceUrl('preprintAbstracts', number);
    },
  },
  { address: /\bsfx(?:it|hosted)?\./i, find: byLinkResolver('sfx') },
  { service: 'linkResolver', address: /openurl|uresolver/i, find: byLinkResolver('sfx') },
  { service: 'knowledgeBase', find: byLinkResolver('serialsSolutions') },
  { service: 'libraryCatalogue', find: inMarkup('a.fullTextLink[href]', 'href') },
  {
    service: 'patentSearch',
    address: /\/scholar\/\d/i,
    find: ({ address }) => `${serviceUrl('scholar')}?cluster=${/scholar\/(\d+)/i.exec(address)![1]}`,
  },
];
