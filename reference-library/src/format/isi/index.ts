import { AbstractReader } from '../reader';
import { doRead, getKeyValuePairs, hierarchy, mapIn, processAuthors } from './read';

export const ISI = AbstractReader.extend({
  getKeyValuePairs,
  getName: () => 'ISI',
  hierarchy,
  mapIn,
  processAuthors,
  doRead(text?: string) {
    return doRead(text, (progress) => this.fire('progress', progress));
  },
});
