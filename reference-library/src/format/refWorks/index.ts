import { AbstractReader } from '../reader';
import {
  _fieldKeys,
  _formattedFields,
  _getBlocks,
  _getBlocksXML,
  _parse,
  _replaceStringFormatting,
  doRead,
} from './read';

export const RefWorks = AbstractReader.extend({
  _fieldKeys,
  _formattedFields,
  _getBlocks,
  _getBlocksXML,
  _parse,
  _replaceStringFormatting,
  doRead,
  getName: () => 'RefWorks',
});
