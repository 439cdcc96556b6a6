import { cbc } from '@noble/ciphers/aes.js';

/** The lock dongle takes the vector from the message, so that any sixteen digits serve. */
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

/** Exclusive or of two whole numbers of any size, decimal or "0x…"; fails on any other text. */
export const XORStrings = (a: string, b: string) =>
  a && b ? `0x${(BigInt(a) ^ BigInt(b)).toString(16)}` : '';

/** A Wi-Fi password as devices take it; fails on a letter that is more than a byte. */
export const getConfigWiFiPass = (password: string) =>
  Array.from(btoa(password)).reverse().join('');

export const getRandomIv = () => str2hex(lockMessageVector);

/** As many random hexadecimal digits as asked for. */
export const generateRandomBytes = (digits: number) =>
  hexOf(crypto.getRandomValues(new Uint8Array(Math.ceil(digits / 2)))).slice(0, digits);

/** A command for the lock dongle, encrypted with the session's key. */
export function encryptMessage(text: string, hexKey: string): { enc_message: string; iv: string } {
  const vector = bytesOf(lockMessageVector);
  const secret = cbc(bytesOfHex(hexKey), vector).encrypt(new TextEncoder().encode(text));
  return { enc_message: btoa(byteText(secret)), iv: btoa(lockMessageVector) };
}

/** The text of a device's encrypted report; nothing when it cannot be read. */
export function getMqttPayload(payload: string, meta: string, hexKey: string): string | undefined {
  try {
    const cipher = cbc(bytesOfHex(hexKey), bytesOf(atob(meta)), { disablePadding: true });
    const padded = cipher.decrypt(bytesOf(atob(payload)));
    const end = padded.findLastIndex((byte) => byte !== 0) + 1;
    return byteText(padded.subarray(0, end).map((byte) => (byte < 32 || byte === 127 ? 32 : byte)));
  } catch (error) {
    console.error('A device message could not be decrypted', error);
    return undefined;
  }
}
