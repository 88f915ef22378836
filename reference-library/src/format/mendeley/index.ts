import { AbstractReader } from '../reader';
import * as reading from './read';

export const MendeleyJson = AbstractReader.extend({ ...reading });
