import { AbstractReader } from '../reader';
import * as reading from './read';
import * as writing from './write';

export const Bibtex = AbstractReader.extend({
  ...reading,
  ...writing,
  debug: false,
  getName: () => 'Bibtex',
  doRead(text: string, options?: reading.BibtexReadOptions) {
    return reading.doRead(text, options, (progress) => this.fire('progress', progress));
  },
});
