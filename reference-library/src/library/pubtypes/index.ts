export { Pubtypes } from './Pubtypes';
