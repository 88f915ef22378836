import { AbstractReader } from '../reader';
import { _parseMARC, _parseMARCBinary, _parseMARCXML, _parseSubfields, cleanDict } from './dictionary';
import { applyMapping, readMarc, readMarcXml } from './read';

export const MARC = AbstractReader.extend({
  _parseMARC,
  _parseMARCBinary,
  _parseSubfields,
  applyMapping,
  cleanDict,
  doRead: readMarc,
  getName: () => 'MARC',
});

export const MARCXML = AbstractReader.extend({
  _parseMARCXML,
  doRead: readMarcXml,
  getName: () => 'MARCXML',
});
