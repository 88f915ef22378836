import { AbstractReader } from '../reader';
import * as reading from './read';

export const TEI = AbstractReader.extend({ ...reading, getName: () => 'TEI' });
