import { AbstractReader } from '../reader';
import { doRead } from './read';
import * as styleRules from './styleRules';
import * as writing from './write';

export const CSL = AbstractReader.extend({ ...styleRules, ...writing, doRead, debug: false });
