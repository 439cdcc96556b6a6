import { cbc } from '@noble/ciphers/aes.js';

/** A fixed initialisation vector: the dongle uses the one that is sent with the message. */
const lockMessageVector = '4826159370264815';

const byteText = (bytes: Uint8Array) => String.fromCharCode(...bytes);
const bytesOf = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));
const hexOf = (bytes: Uint8Array) =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
const bytesOfHex = (hex: string) =>
  Uint8Array.from(hex.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));

export const stringToBytes = (text: string): ArrayBuffer => bytesOf(text).buffer;
export const bytesToString = (buffer?: ArrayBuffer) => buffer && byteText(new Uint8Array(buffer));
export const buf2hex = (buffer: ArrayBuffer) => hexOf(new Uint8Array(buffer));
export const str2hex = (text: string) => hexOf(bytesOf(text));
export const hexStringToByte = (hex?: string): ArrayBuffer => bytesOfHex(hex ?? '').buffer;

/** XOR of two integers of any size, decimal or "0x…". Throws for any other text. */
export const XORStrings = (a: string, b: string) =>
  a && b ? `0x${(BigInt(a) ^ BigInt(b)).toString(16)}` : '';

/** Encodes a Wi-Fi password for devices. Throws for characters beyond Latin-1. */
export const getConfigWiFiPass = (password: string) =>
  Array.from(btoa(password)).reverse().join('');

export const getRandomIv = () => str2hex(lockMessageVector);

/** Returns random hexadecimal digits. */
export const generateRandomBytes = (digits: number) =>
  hexOf(crypto.getRandomValues(new Uint8Array(Math.ceil(digits / 2)))).slice(0, digits);

/** Encrypts a command for the lock dongle with the session's key. */
export function encryptMessage(text: string, hexKey: string): { enc_message: string; iv: string } {
  const vector = bytesOf(lockMessageVector);
  const secret = cbc(bytesOfHex(hexKey), vector).encrypt(new TextEncoder().encode(text));
  return { enc_message: btoa(byteText(secret)), iv: btoa(lockMessageVector) };
}

/** Decrypts a device's report. Returns undefined if that fails. */
export function getMqttPayload(payload: string, meta: string, hexKey: string): string | undefined {
  try {
    const cipher = cbc(bytesOfHex(hexKey), bytesOf(atob(meta)), { disablePadding: true });
    const padded = cipher.decrypt(bytesOf(atob(payload)));
    const end = padded.findLastIndex((byte) => byte !== 0) + 1;
    return byteText(padded.subarray(0, end).map((byte) => (byte < 32 || byte === 127 ? 32 : byte)));
  } catch (error) {
    console.error('Decrypting a device report failed', error);
    return undefined;
  }
}
