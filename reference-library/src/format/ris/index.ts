export { _extractRis } from './lines';
export { doRead, doRead as _readRis, handleEntry, hierarchy, type RisReadOptions } from './read';
export { scorePubDate } from './rules';
export { _wrapText, doWrite, type RisWriteOptions } from './write';
