// On pages of another machine, browsers offer `crypto.subtle` and `randomUUID` only over HTTPS. This replaces
// what the application uses of them, so that a phone on the same Wi-Fi can open it.
import { gcm } from '@noble/ciphers/aes.js';
import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';

/** @typedef {{ secret: Uint8Array<ArrayBuffer> }} Key */

const toBytes = (/** @type {ArrayLike<number> | ArrayBuffer} */ data) =>
  Uint8Array.from(new Uint8Array(data));

const subtle = {
  generateKey: async () => ({ secret: crypto.getRandomValues(new Uint8Array(32)) }),
  /**
   * @param {string} _format
   * @param {ArrayBuffer | { secret: number[] }} key
   */
  importKey: async (_format, key) => ({ secret: toBytes('secret' in key ? key.secret : key) }),
  /**
   * @param {string} _format
   * @param {Key} key
   */
  exportKey: async (_format, { secret }) => ({ secret: [...secret] }),
  /**
   * @param {{ iv: Uint8Array }} algorithm
   * @param {Key} key
   * @param {ArrayBuffer} data
   */
  encrypt: async ({ iv }, { secret }, data) =>
    toBytes(gcm(secret, iv).encrypt(toBytes(data))).buffer,
  /**
   * @param {{ iv: Uint8Array }} algorithm
   * @param {Key} key
   * @param {ArrayBuffer} data
   */
  decrypt: async ({ iv }, { secret }, data) =>
    toBytes(gcm(secret, iv).decrypt(toBytes(data))).buffer,
  /**
   * @param {string} _algorithm
   * @param {Key} key
   * @param {ArrayBuffer} data
   */
  sign: async (_algorithm, { secret }, data) => toBytes(hmac(sha256, secret, toBytes(data))).buffer,
};

function randomUUID() {
  const digits = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte, index) => {
    // Version 4 in the seventh byte, variant 1 in the ninth.
    const marked = index === 6 ? (byte & 15) | 64 : index === 8 ? (byte & 63) | 128 : byte;
    return marked.toString(16).padStart(2, '0');
  }).join('');
  return digits.replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

if (!isSecureContext) {
  Object.defineProperty(crypto, 'subtle', { value: subtle });
  Object.defineProperty(crypto, 'randomUUID', { value: randomUUID });
}
