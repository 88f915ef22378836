import type { PubTypeId } from '@reflorium/shared';
import { getInputMapForPubType } from '../../library/fieldMaps';

const maps = new Map<string, ReadonlyMap<string, string>>();

/** From the names of a format to the fields of a type. Files hold thousands of records of few types. */
export function inputMap(type: PubTypeId, format: 'csl' | 'ris'): ReadonlyMap<string, string> {
  const key = `${format} ${type}`;
  const known = maps.get(key);
  if (known) return known;
  const map = getInputMapForPubType(type, format);
  maps.set(key, map);
  return map;
}
