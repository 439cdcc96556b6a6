const algorithm = 'AES-GCM';
const vectorBytes = 12;

export const newSealingKey = (extractable: boolean) =>
  crypto.subtle.generateKey({ name: algorithm, length: 256 }, extractable, ['encrypt', 'decrypt']);

/** Encrypts a text; each sealed text begins with an initialisation vector of its own. */
export async function seal(key: CryptoKey, text: string): Promise<Uint8Array> {
  const iv = crypto.getRandomValues(new Uint8Array(vectorBytes));
  const data = new TextEncoder().encode(text);
  const encrypted = await crypto.subtle.encrypt({ name: algorithm, iv }, key, data);
  const sealed = new Uint8Array(vectorBytes + encrypted.byteLength);
  sealed.set(iv);
  sealed.set(new Uint8Array(encrypted), vectorBytes);
  return sealed;
}

/** Fails when the text was sealed under another key. */
export async function unseal(key: CryptoKey, sealed: Uint8Array<ArrayBuffer>): Promise<string> {
  const iv = sealed.subarray(0, vectorBytes);
  const data = sealed.subarray(vectorBytes);
  return new TextDecoder().decode(await crypto.subtle.decrypt({ name: algorithm, iv }, key, data));
}

export const importSealingKey = (key: JsonWebKey) =>
  crypto.subtle.importKey('jwk', key, algorithm, false, ['encrypt', 'decrypt']);
