export { _extractRis } from './lines';
export { doRead, handleEntry, hierarchy, type RisReadOptions } from './read';
export { scorePubDate } from './rules';
export { _wrapText, doWrite, type RisWriteOptions } from './write';
