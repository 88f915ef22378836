import { AbstractReader } from '../reader';
import * as reading from './read';

export const Datacite = AbstractReader.extend({ ...reading, getName: () => 'Datacite' });
