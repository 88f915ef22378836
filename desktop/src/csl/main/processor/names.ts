import type { NameUse } from './citeproc';

/** A person as the processor tells names apart. Parts that the name lacks are empty. */
export type NameKey = readonly [family: string, initials: string, given: string];

/** The names under one family name, in the processor's own form. */
function describe(names: Iterable<NameKey>): NameUse {
  const use: NameUse = { count: 0, items: [], ikey: Object.create(null) };
  for (const [, initials, given] of names) {
    if (!initials) continue;
    const group = use.ikey[initials] ?? { count: 0, items: [], skey: Object.create(null) };
    if (!use.ikey[initials]) use.count++;
    use.ikey[initials] = group;
    if (!given) continue;
    group.count++;
    group.skey[given] = { items: [] };
  }
  return use;
}

function listNames([family, use]: readonly [string, NameUse | undefined]): NameKey[] {
  if (!use) return [];
  const groups = Object.entries(use.ikey);
  if (groups.length === 0) return [[family, '', '']];
  return groups.flatMap(([initials, { skey }]) => {
    const given = Object.keys(skey);
    return (given.length > 0 ? given : ['']).map((name): NameKey => [family, initials, name]);
  });
}

/**
 * The names that the citations of a document show. The processor writes given names where two people share a family
 * name, and adds what it meets while it works; here only the citations of registered references count.
 */
export function createNames() {
  const families = new Map<string, Map<string, { name: NameKey; count: number }>>();
  const versions = new Map<string, number>();

  function count(names: readonly NameKey[], step: 1 | -1): void {
    for (const name of names) {
      const [family, ...person] = name;
      const people = families.get(family) ?? new Map();
      families.set(family, people);
      const key = person.join('\n');
      const known = people.get(key) ?? { name, count: 0 };
      known.count += step;
      if (known.count === 0) people.delete(key);
      else people.set(key, known);
      // Only who is there makes a difference, not how often.
      if (known.count === (step === 1 ? 1 : 0)) versions.set(family, versionOf(family) + 1);
    }
  }

  /** Grows with every change of the people under a family name. */
  const versionOf = (family: string): number => versions.get(family) ?? 0;

  function find(family: string): NameUse | undefined {
    const people = families.get(family);
    return people?.size ? describe(Array.from(people.values(), ({ name }) => name)) : undefined;
  }

  return {
    versionOf,
    add: (names: readonly NameKey[]) => count(names, 1),
    remove: (names: readonly NameKey[]) => count(names, -1),

    /** The names as a table for one run of the processor, which may write in it, and the families it has looked up. */
    lend(withOthers = true) {
      const seen = new Map<string, NameUse | undefined>();
      const table = new Proxy(
        {},
        {
          get(_, family: string) {
            if (!seen.has(family)) seen.set(family, withOthers ? find(family) : undefined);
            return seen.get(family);
          },
          set: (_, family: string, use: NameUse) => !!seen.set(family, use),
        },
      );
      return { table, families: () => [...seen.keys()], names: () => [...seen].flatMap(listNames) };
    },
  };
}
