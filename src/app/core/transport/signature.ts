import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

export interface Signature {
  /** The signature in hexadecimal digits; -1 when there was no secret. */
  meta: string | -1;
  /** Tenths of a second, the last nine digits. */
  meta1: string | -1;
}

/** What a device on the home network wants to see beside its apikey. */
export function sign(secret: string, apikey: string, timeMs: number): Signature {
  const meta1 = String(timeMs).slice(2, 11);
  const digest = hmac(sha256, utf8ToBytes(secret), utf8ToBytes(`${meta1},${apikey}`));
  return { meta: bytesToHex(digest), meta1 };
}
