import { AbstractReader } from '../reader';
import * as reading from './read';

export const Zotero = AbstractReader.extend({ ...reading });
