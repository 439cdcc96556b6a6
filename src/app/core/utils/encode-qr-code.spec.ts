/*
 * Encodes two texts, flattens each code row by row into a string of 0 and 1, and compares the size
 * and the start of its SHA-256 digest with stored values, so one changed module fails the test.
 */
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { encodeQrCode } from './encode-qr-code';

describe('qrModules', () => {
  // Digests of what another encoder draws for the same mask.
  it.each([
    ['one block', 'Lake House', 21, 'a295ad1026bce091'],
    [
      'several blocks of two lengths',
      'Lake House, open-sesame! '.repeat(8),
      57,
      '69b6212bf7c0cad5',
    ],
  ])('draws a text in %s', (_name, text, size, digest) => {
    const code = encodeQrCode(text);
    expect(code).toHaveLength(size);
    const modules = code.flat().map(Number).join('');
    expect(bytesToHex(sha256(utf8ToBytes(modules))).slice(0, 16)).toBe(digest);
  });
});
