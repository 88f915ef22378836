import { bytesToHex } from '@noble/hashes/utils.js';

/** Random bytes for the next identifiers. An import needs many, and each question to the system takes long. */
const pool = new Uint8Array(4096);
let used = pool.length;

/** A new random identifier. Its version digit is 0; readers treat identifiers as opaque text. */
export function generate(): string {
  if (used === pool.length) {
    crypto.getRandomValues(pool);
    used = 0;
  }
  const bytes = pool.subarray(used, used + 16);
  used += 16;
  bytes[6]! &= 0x0f;
  bytes[8] = 0x80 | (bytes[8]! & 0x3f);
  return bytesToHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
