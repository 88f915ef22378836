import { getRegex } from '../text/patterns';
import { getPath } from './records';

/**
 * Where a record differs from what a test of the site drivers expects. Keys are paths; a text between exclamation
 * marks is a pattern; "__require_set__" wants any value.
 */
export function verifyPubResult(expected: Record<string, unknown>, record: unknown): string[] {
  return Object.entries(expected).flatMap(([path, value]) => {
    if (path.startsWith('test_')) return [];
    const wanted = String(value);
    const got = String(getPath(record, path) ?? '');
    if (wanted === '__require_set__') return got ? [] : [`${path} not set`];
    const matches = /![\s\S]+!/.test(wanted) ? got !== '' && getRegex(wanted).test(got) : wanted === got;
    return matches ? [] : [`${path} does not match (WANTED: ${wanted} GOT: ${got})`];
  });
}
