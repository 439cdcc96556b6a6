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

const digest = { name: 'HMAC', hash: 'SHA-256' };
const bytesOf = (text: string) => new TextEncoder().encode(text);

/** For something that has a name of its own: a key, and a name that does not tell the first. Both need the secret. */
export async function sealingKeyFor(name: string, secret: string) {
  const key = await crypto.subtle.importKey('raw', bytesOf(secret), digest, false, ['sign']);
  const sign = (text: string) => crypto.subtle.sign('HMAC', key, bytesOf(text));
  const [hidden, sealing] = await Promise.all([sign(`name ${name}`), sign(`key ${name}`)]);
  return {
    hidden: textOf(new Uint8Array(hidden)),
    key: await crypto.subtle.importKey('raw', sealing, algorithm, false, ['encrypt', 'decrypt']),
  };
}

export const textOf = (sealed: Uint8Array) => btoa(String.fromCharCode(...sealed));
export const sealedIn = (text: string) =>
  Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
