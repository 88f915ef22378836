import { AbstractReader } from '../reader';
import { doRead } from './read';

export const RefloriumJSON = AbstractReader.extend({ doRead, getName: () => 'RefloriumJSON' });
