import { AbstractReader } from '../reader';
import * as reading from './read';

export const ContextObject = AbstractReader.extend({ ...reading, getName: () => 'ContextObject' });
