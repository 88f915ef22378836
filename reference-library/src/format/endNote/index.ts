import type { Pub } from '@reflorium/shared';
import type { ParentNode } from '../../runtime/tree';
import { AbstractReader } from '../reader';
import type { TaggedRecord } from '../reader/taggedText';
import { mapXML, readElements } from './elements';
import { moveValues } from './moves';
import { _parseENW, _processEntries, doRead, hierarchy } from './read';

export const EndNote = AbstractReader.extend({
  _modifyFieldsByReferenceType: moveValues,
  _parseENW,
  _parseXML: (tree: ParentNode): TaggedRecord[] => readElements(tree),
  _processEntries: (entries: readonly TaggedRecord[]): Pub[] => _processEntries(entries),
  getName: () => 'EndNote',
  hierarchy,
  mapXML,
  doRead(text: unknown) {
    return doRead(text, (progress) => this.fire('progress', progress));
  },
});
