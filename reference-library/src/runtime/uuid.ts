/** A new random identifier. Its version digit is 0; readers treat identifiers as opaque text. */
export function generate(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6]! &= 0x0f;
  bytes[8] = 0x80 | (bytes[8]! & 0x3f);
  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
