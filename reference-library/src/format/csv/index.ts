import { AbstractReader } from '../reader';
import { doWrite, orderedOutput } from './write';

export const CSV = AbstractReader.extend({ debug: false, doWrite, getName: () => 'CSV', orderedOutput });
