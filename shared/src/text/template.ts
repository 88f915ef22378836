/** Fills in placeholders such as "{year}". */
export function template(pattern: string, values: Record<string, unknown>): string {
  return pattern.replace(/\{ *(\w+) *\}/g, (placeholder, name: string) => {
    if (!Object.hasOwn(values, name)) throw new Error(`No value provided for variable ${placeholder}`);
    return String(values[name]);
  });
}
