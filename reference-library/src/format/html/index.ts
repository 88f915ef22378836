import { AbstractReader } from '../reader';
import { getMetaTags } from './collectTags';
import { _checkMetaTagValue, _newMetaTag } from './metaTag';
import { _getPath } from './places';
import { _readHTML, type PageOptions } from './read';
import { _checkIfNeeded, _parseDOM } from './readTags';
import { _trimTitle } from './titles';

export const HTML = AbstractReader.extend({
  _checkIfNeeded,
  _checkMetaTagValue,
  _getPath,
  _newMetaTag,
  _parseDOM,
  _readHTML,
  _trimTitle,
  getMetaTags,
  getName: () => 'HTML',
  doRead: (page: unknown, options?: PageOptions) => _readHTML(page, options),
});
