import { modelRows, toolRows } from './modelRows';
import { makeSingletons } from './rows';
import { utils } from './runtime/utils';

export { collectIdList, sha1 } from './library/identity';
export { replaceDiacritics } from './runtime/identifiers';
export { type RunStyle, type StyledText, type StyleRun, stripStyles } from './write/stripStyles';

/**
 * The reference model and its tools, without formats, lookups and all else of the library object: what every process
 * needs as soon as it starts. `Fields`, `Duplicates` and their like take it in place of the whole.
 */
export const referenceModel = Object.assign(makeSingletons({}, { ...toolRows, library: modelRows }), {
  Utils: utils,
});
