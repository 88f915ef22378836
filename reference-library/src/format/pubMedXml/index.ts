import {
  attribute,
  type Element,
  type ParentNode,
  select,
  selectFirst,
  textOf,
  toXmlTree,
} from '../../runtime/tree';
import { AbstractReader } from '../reader';
import { parsePubMedItem, parsePubMedXml } from './read';

export const PubMedXML = AbstractReader.extend({
  doRead: parsePubMedXml,
  parsePubMedXml,
  parsePubMedItem,
  convertStringToXml: toXmlTree,
  find: (node: ParentNode, path: string): Element[] => select(path, node),
  findSingle: (node: ParentNode, path: string): Element | undefined => selectFirst(path, node),
  text: textOf,
  attr: attribute,
});
