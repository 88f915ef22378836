import { AbstractReader } from '../reader';
import { _readData } from './read';

export const Microdata = AbstractReader.extend({
  _readData,
  doRead: (page: unknown) => [_readData(page)],
  getName: () => 'Microdata',
});
