import { AbstractReader } from '../reader';
import { _getBlocks } from './elements';
import { _parseAuthors } from './names';
import { _readJSON, doRead, extractJSONLD } from './read';
import { _normalizeElement, _resolveElement } from './values';

export const JSONLD = AbstractReader.extend({
  _getBlocks,
  _normalizeElement: (value: unknown) => _normalizeElement(value),
  _parseAuthors,
  _readJSON,
  _resolveElement,
  doRead,
  extractJSONLD,
  getName: () => 'JSONLD',
});
