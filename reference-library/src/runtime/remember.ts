/** The function with its results kept by arguments: for tables that are asked for with every record of a file. */
export function remember<A extends readonly (string | undefined)[], T>(
  make: (...names: A) => T,
): (...names: A) => T {
  const made = new Map<string, T>();
  return (...names) => {
    const key = names.join(' ');
    if (!made.has(key)) made.set(key, make(...names));
    return made.get(key)!;
  };
}
