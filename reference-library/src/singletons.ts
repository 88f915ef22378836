import { textSha1 } from '@reflorium/shared';
import * as proxy from './crawling/proxy';
import * as proxyList from './crawling/proxyList';
import { AbstractReader } from './format/reader';
import * as readers from './format/readers';
import * as attachments from './library/attachments';
import * as authors from './library/authors';
import * as autoClean from './library/autoClean';
import * as dates from './library/dates';
import * as fieldMaps from './library/fieldMaps';
import * as fieldRules from './library/fieldRules';
import * as fields from './library/fields';
import * as foreignTypes from './library/foreignTypes';
import * as highlight from './library/highlight';
import * as identity from './library/identity';
import * as labels from './library/labels';
import * as links from './library/links';
import * as parseNames from './library/parseNames';
import * as snippets from './library/snippets';
import * as types from './library/types';
import * as ajax from './runtime/ajax';
import { Events } from './runtime/classSystem';
import * as features from './runtime/features';
import * as globals from './runtime/globals';
import { _Messenger } from './runtime/messenger';
import * as permissions from './runtime/permissions';
import { RetryHandler } from './runtime/retryHandler';
import * as sanitizer from './runtime/sanitizer';
import { _Session } from './runtime/session';
import * as strings from './runtime/strings';
import { testFlags } from './runtime/testFlags';
import * as uuid from './runtime/uuid';
import { _Versioning } from './runtime/versioning';
import * as cleanHtml from './write/cleanHtml';
import { extractNotesAndNumerals } from './write/entryNotes';
import { stripStyles } from './write/stripStyles';

/** A class with one shared instance, made from its members or, where it has state, given as a class. */
const single = <M extends object>(members: M) => ({ kind: 'single', members }) as const;

const eachSingle = <T extends Record<string, object>>(classes: T) =>
  Object.fromEntries(Object.entries(classes).map(([name, members]) => [name, single(members)])) as {
    [K in keyof T]: { readonly kind: 'single'; readonly members: T[K] };
  };

/** The same, but a second load into a page may ask to keep the instance of the first. */
const kept = <M extends object>(members: M) => ({ kind: 'kept', members }) as const;

/** A plain object, or a class that callers make instances of. */
const plain = <M extends object>(members: M) => ({ kind: 'plain', members }) as const;

/**
 * What hangs on the library object, in the order in which it is made. Whoever adds a module adds its row here, at the
 * place that its dependencies ask for: messages before session, versions and remote control, the session before the
 * cloud clients, the base of all readers before the readers.
 */
export const singletons = {
  Ajax: plain(ajax),
  Crypto: plain({ sha1: textSha1 }),
  DOMPurify: single(sanitizer),
  Events: plain(Events),
  Features: single(features),
  Globals: kept({
    ...globals,
    getPubViewAttachmentUrl: attachments.getPubViewAttachmentUrl,
    getSharedAttachmentUrl: attachments.getSharedAttachmentUrl,
  }),
  Msg: { ...kept(_Messenger), className: 'Messenger' as const },
  Permissions: kept(permissions),
  Session: kept(_Session),
  String: single(strings),
  TestFlags: single(testFlags),
  UUID: plain(uuid),
  Versioning: kept(_Versioning),
  crawling: {
    Proxy: kept(proxy),
    ProxyList: kept(proxyList),
  },
  library: {
    Attachment: single(attachments),
    Author: single({ ...parseNames, ...authors }),
    Date: single(dates),
    Patterns: plain({ applyPattern: snippets.applyPattern, getRandomChar: snippets.getRandomChar }),
    PublicationTypes: single({ ...types, ...foreignTypes }),
    PublicationFields: single({ ...fields, ...fieldMaps, ...fieldRules }),
    Publication: single({
      ...labels,
      ...identity,
      ...links,
      ...autoClean,
      addAttachment: attachments.addAttachment,
    }),
    Render: single(highlight),
    Snippets: single(snippets),
  },
  format: {
    AbstractReader: plain(AbstractReader),
    ...eachSingle(readers),
  },
  cloud: {
    RetryHandler: plain(RetryHandler),
  },
  write: {
    Utils: kept({ ...cleanHtml, extractNotesAndNumerals, stripStyles }),
  },
};
