import { AbstractReader } from '../reader';
import { doWrite } from './write';

export const OpenXML = AbstractReader.extend({ debug: false, doWrite });
