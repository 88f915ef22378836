import { AbstractReader } from '../reader';
import * as reading from './read';

export const RefWorks = AbstractReader.extend({ ...reading, getName: () => 'RefWorks' });
