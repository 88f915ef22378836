import { AbstractReader } from '../reader';
import { copyBiblioData } from './layout';
import { decideOnFormat, doRead, readers } from './read';

export const EMail = AbstractReader.extend({ ...readers, copyBiblioData, decideOnFormat, doRead });
