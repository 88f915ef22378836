import { sha1 } from '@noble/hashes/legacy.js';
import { bytesToHex } from '@noble/hashes/utils.js';

/**
 * The SHA-1 digest of a text, in hexadecimal. Each 16-bit unit of the text counts with its low byte alone: stored keys
 * of all clients of the service are made so.
 */
export function textSha1(text: string): string {
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytesToHex(sha1(bytes));
}
