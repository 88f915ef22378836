import { AbstractReader } from '../reader';
import { _extractRis } from './lines';
import { doRead, handleEntry, hierarchy, type RisReadOptions } from './read';
import { scorePubDate } from './rules';
import { _wrapText, doWrite } from './write';

export const Ris = AbstractReader.extend({
  _extractRis,
  _readRis: doRead,
  _wrapText,
  doWrite,
  getName: () => 'RIS',
  handleEntry,
  hierarchy,
  scorePubDate,
  doRead(text: string, options?: RisReadOptions) {
    return doRead(text, options, (progress) => this.fire('progress', progress));
  },
});
