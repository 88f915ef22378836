import { AbstractReader } from '../reader';
import { mapXML, readElements } from './elements';
import { moveValues } from './moves';
import { _parseENW, _processEntries, doRead, hierarchy } from './read';

export const EndNote = AbstractReader.extend({
  _modifyFieldsByReferenceType: moveValues,
  _parseENW,
  _parseXML: readElements,
  _processEntries,
  getName: () => 'EndNote',
  hierarchy,
  mapXML,
  doRead(text: unknown) {
    return doRead(text, (progress) => this.fire('progress', progress));
  },
});
