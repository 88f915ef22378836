import { AbstractReader } from '../reader';
import * as reading from './read';

export const Unixref = AbstractReader.extend({ ...reading, getName: () => 'Unixref' });
