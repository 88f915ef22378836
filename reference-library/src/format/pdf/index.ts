import { AbstractReader, type ReadCallback } from '../reader';

/** Takes the place of a reader of PDF files, for which the library has no extractor. */
export const Pdf = AbstractReader.extend({
  getName: () => 'PDF Parsing',
  isAsync: () => true,
  readMendeleyItem() {},
  doRead(_location: string, done: ReadCallback) {
    done(null, 'PDF files cannot be read');
  },
});
