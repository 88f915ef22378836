import { modelRows, toolRows } from './modelRows';
import { makeSingletons } from './rows';
import { utils } from './runtime/utils';

/**
 * The reference model and its tools, without formats, lookups and all else of the library object: what a page of the
 * program needs, which loads each time anew. `Fields`, `Duplicates` and their like take it in place of the whole.
 */
export const referenceModel = Object.assign(makeSingletons({}, { ...toolRows, library: modelRows }), {
  Utils: utils,
});
