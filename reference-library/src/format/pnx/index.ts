import { AbstractReader } from '../reader';
import { _readData, doRead } from './read';

export const PNX = AbstractReader.extend({ _readData, doRead, getName: () => 'PNX' });
