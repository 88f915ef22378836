import table from './data/latexMath.json';
import { lazy } from './lazy';

/** From what stands in a math segment, mostly a command, to the character that it means. */
export const latexMath = lazy<ReadonlyMap<string, string>>(() => new Map(Object.entries(table)));
