import * as bibtexReader from './bibtexReader';
import * as bibtexWriter from './bibtexWriter';
import * as csl from './csl';
import { AbstractReader } from './reader';
import * as ris from './ris';

/** The formats as the library object offers them, each under its format name. */
export const Bibtex = AbstractReader.extend({
  ...bibtexReader,
  ...bibtexWriter,
  debug: false,
  getName: () => 'Bibtex',
  doRead(text: string, options?: bibtexReader.BibtexReadOptions) {
    return bibtexReader.doRead(text, options, (progress) => this.fire('progress', progress));
  },
});

export const CSL = AbstractReader.extend({ ...csl, debug: false });

export const Ris = AbstractReader.extend({
  ...ris,
  getName: () => 'RIS',
  doRead(text: string, options?: ris.RisReadOptions) {
    return ris.doRead(text, options, (progress) => this.fire('progress', progress));
  },
});
