import { AbstractReader } from '../reader';
import { getLocations, getPersons, readDate } from './members';
import { buildDict, getElementName } from './project';
import { doRead, getBookInfo, getPub, getPubs } from './read';

export const Citavi = AbstractReader.extend({
  _buildDict: buildDict,
  _getBookInfo: getBookInfo,
  _getElementName: getElementName,
  _getLocations: getLocations,
  _getPersons: getPersons,
  _getPub: getPub,
  _getPubs: getPubs,
  _parseDate: readDate,
  doRead,
  getName: () => 'Citavi',
});
