import { AbstractReader } from '../reader';
import { cleanString, parsePubMedNBIB } from './read';

export const PubMedNBIB = AbstractReader.extend({
  cleanString,
  doRead: parsePubMedNBIB,
  parsePubMedNBIB,
});
