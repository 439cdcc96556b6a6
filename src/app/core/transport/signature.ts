import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

export interface Signature {
  /** HMAC in hexadecimal digits; -1 without a secret. */
  meta: string | -1;
  /** Timestamp in tenths of a second, last nine digits. */
  meta1: string | -1;
}

/** Signs a request to a device on the LAN. */
export function sign(secret: string, apikey: string, timeMs: number): Signature {
  const meta1 = String(timeMs).slice(2, 11);
  const digest = hmac(sha256, utf8ToBytes(secret), utf8ToBytes(`${meta1},${apikey}`));
  return { meta: bytesToHex(digest), meta1 };
}
