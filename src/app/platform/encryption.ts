const algorithm = 'AES-GCM';
const ivBytes = 12;

export const createEncryptionKey = (extractable: boolean) =>
  crypto.subtle.generateKey({ name: algorithm, length: 256 }, extractable, ['encrypt', 'decrypt']);

/** Encrypts a text with AES-GCM. The result starts with a random initialisation vector. */
export async function encryptText(key: CryptoKey, text: string): Promise<Uint8Array> {
  const iv = crypto.getRandomValues(new Uint8Array(ivBytes));
  const data = new TextEncoder().encode(text);
  const encrypted = await crypto.subtle.encrypt({ name: algorithm, iv }, key, data);
  const result = new Uint8Array(ivBytes + encrypted.byteLength);
  result.set(iv);
  result.set(new Uint8Array(encrypted), ivBytes);
  return result;
}

/** Rejects if the text was encrypted with another key. */
export async function decryptText(
  key: CryptoKey,
  encrypted: Uint8Array<ArrayBuffer>,
): Promise<string> {
  const iv = encrypted.subarray(0, ivBytes);
  const data = encrypted.subarray(ivBytes);
  return new TextDecoder().decode(await crypto.subtle.decrypt({ name: algorithm, iv }, key, data));
}

export const importEncryptionKey = (key: JsonWebKey) =>
  crypto.subtle.importKey('jwk', key, algorithm, false, ['encrypt', 'decrypt']);

const hmacAlgorithm = { name: 'HMAC', hash: 'SHA-256' };
const toUtf8 = (text: string) => new TextEncoder().encode(text);

/**
 * Derives a key and an id from a name. The name cannot be recovered from the id; both depend on the
 * secret.
 */
export async function deriveKey(name: string, secret: string) {
  const key = await crypto.subtle.importKey('raw', toUtf8(secret), hmacAlgorithm, false, ['sign']);
  const sign = (text: string) => crypto.subtle.sign('HMAC', key, toUtf8(text));
  const [id, keyBytes] = await Promise.all([sign(`name ${name}`), sign(`key ${name}`)]);
  return {
    hiddenId: toBase64(new Uint8Array(id)),
    key: await crypto.subtle.importKey('raw', keyBytes, algorithm, false, ['encrypt', 'decrypt']),
  };
}

export const toBase64 = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes));
export const fromBase64 = (text: string) =>
  Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
