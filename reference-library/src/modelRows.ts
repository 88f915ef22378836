import { textSha1 } from '@reflorium/shared';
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
import * as transfer from './library/transfer';
import { getDummyPubForPubtype } from './library/transfer/exampleRecord';
import * as types from './library/types';
import { plain, single } from './rows';
import * as features from './runtime/features';
import * as strings from './runtime/strings';
import * as uuid from './runtime/uuid';

/** The tools that work on values alone. */
export const toolRows = {
  Crypto: plain({ sha1: textSha1 }),
  Features: single(features),
  String: single(strings),
  UUID: plain(uuid),
};

/** The reference model. */
export const modelRows = {
  Attachment: single(attachments),
  Author: single({ ...parseNames, ...authors }),
  Date: single(dates),
  Patterns: plain({ applyPattern: snippets.applyPattern, getRandomChar: snippets.getRandomChar }),
  PublicationTypes: single({ ...types, ...foreignTypes, getDummyPubForPubtype }),
  PublicationFields: single({ ...fields, ...fieldMaps, ...fieldRules }),
  Publication: single({
    ...labels,
    ...identity,
    ...links,
    ...autoClean,
    ...transfer,
    addAttachment: attachments.addAttachment,
  }),
  Render: single(highlight),
  Snippets: single(snippets),
};
