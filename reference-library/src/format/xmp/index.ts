import { AbstractReader } from '../reader';
import * as reading from './read';

export const XMP = AbstractReader.extend({ ...reading, getName: () => 'XMP' });
