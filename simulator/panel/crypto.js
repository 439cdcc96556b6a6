// Browsers keep their cryptography from pages that another machine serves over plain HTTP. This stands in
// for the part that the application uses, so that a phone on the same Wi-Fi can open it from here.
import { gcm } from '@noble/ciphers/aes.js';
import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';

const bytes = (data) => Uint8Array.from(new Uint8Array(data));
const subtle = {
  generateKey: async () => ({ secret: crypto.getRandomValues(new Uint8Array(32)) }),
  importKey: async (format, key) => ({ secret: bytes(format === 'jwk' ? key.secret : key) }),
  exportKey: async (_format, { secret }) => ({ secret: [...secret] }),
  encrypt: async ({ iv }, { secret }, data) => bytes(gcm(secret, iv).encrypt(bytes(data))).buffer,
  decrypt: async ({ iv }, { secret }, data) => bytes(gcm(secret, iv).decrypt(bytes(data))).buffer,
  sign: async (_name, { secret }, data) => bytes(hmac(sha256, secret, bytes(data))).buffer,
};

function randomUUID() {
  const digits = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte, at) => {
    const marked = at === 6 ? (byte & 15) | 64 : at === 8 ? (byte & 63) | 128 : byte;
    return marked.toString(16).padStart(2, '0');
  }).join('');
  return digits.replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

if (!isSecureContext) {
  Object.defineProperty(crypto, 'subtle', { value: subtle });
  Object.defineProperty(crypto, 'randomUUID', { value: randomUUID });
}
