/*
 * Compares encryption, decryption, XOR and the text conversions with fixed results, and checks how
 * each reacts to input it cannot handle. Encryption can be compared literally because its
 * initialisation vector is constant; random digits can only be checked for length, alphabet and
 * difference.
 */
import {
  buf2hex,
  bytesToString,
  encryptMessage,
  generateRandomBytes,
  getConfigWiFiPass,
  getMqttPayload,
  getRandomIv,
  hexStringToByte,
  str2hex,
  stringToBytes,
  XORStrings,
} from './ciphers';

const key = '000102030405060708090a0b0c0d0e0f';

// Expected values were calculated with OpenSSL and Python.
describe('ciphers', () => {
  // The keys have 16, 24 and 32 bytes, which select AES-128, AES-192 and AES-256. The "ü" takes
  // two bytes, as the text is encoded as UTF-8.
  it.each([
    [key, 'HDs1Q2pv2BD/D98EeQbCp/vxeVOYkE3pwM7CozcESIM='],
    [`${key}1011121314151617`, 'UsAum09fnziR9i+rrWCUZ+ukONqRChqo3yDXdr6oUCo='],
    ['00112233445566778899aabbccddeeff'.repeat(2), 'lojFX6rkjAl0c3MiOC4zpvYSxJLwrkQo1Gs8JfK/0ok='],
  ])('encrypts a command for the lock dongle with key %s', (hexKey, secret) => {
    expect(encryptMessage('{"cmd":"UNLOCK","name":"Türe"}', hexKey)).toEqual({
      enc_message: secret,
      iv: 'NDgyNjE1OTM3MDI2NDgxNQ==',
    });
  });

  // The second text fills exactly one block of 16 bytes, so there are no trailing zero bytes to
  // cut off and nothing of it may be lost.
  it.each([
    ['iKJLtXsa5SyVET4dxRW3gHmgtL9aZ3TNoFD+RniNzrs=', '{"relays":[1,0], "power": 4}'],
    ['lpLGd/EgaJRiuWvh1dLuuQ==', '0123456789abcdef'],
  ])('decrypts a device report without padding and control characters', (payload, text) => {
    expect(getMqttPayload(payload, btoa('4826159370264815'), key)).toBe(text);
  });

  it('returns undefined for an invalid report and does not log the key', () => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    // "bm8=" decodes to two bytes, which is not a whole block, so decryption throws and the error
    // is logged.
    expect(getMqttPayload('bm8=', btoa('4826159370264815'), key)).toBeUndefined();
    expect(getMqttPayload('%', '', key)).toBeUndefined();
    expect(log.mock.calls.join()).not.toContain(key);
    log.mockRestore();
  });

  // The 80-bit code exceeds what a number holds exactly, hence BigInt. Leading zeros are not kept,
  // and an empty operand gives an empty text.
  it.each([
    ['0x0f', '0xff', '0xf0'],
    ['0x20df10ef20df10ef20df', '123456789012345678901234567890', '0x18ee92f29d39cc0315ed02a0d'],
    ['7', '7', '0x0'],
    ['', '0xff', ''],
  ])('calculates %s XOR %s', (a, b, masked) => {
    expect(XORStrings(a, b)).toBe(masked);
  });

  it('throws for a code that is not a number', () => {
    expect(() => XORStrings('1 2', '0xff')).toThrow();
  });

  // The Base64 text is reversed: "abc" becomes "YWJj" and then "jJWY". Padding therefore ends up
  // in front.
  it.each([
    ['abc', 'jJWY'],
    ['päss wörd!', '==QIkJn93ByczROc'],
    ['', ''],
  ])('encodes the Wi-Fi password "%s" for devices', (password, sent) => {
    expect(getConfigWiFiPass(password)).toBe(sent);
  });

  it('throws for a Wi-Fi password that cannot be encoded', () => {
    // `btoa` accepts only characters up to code 255, and Cyrillic letters lie above.
    expect(() => getConfigWiFiPass('ключ')).toThrow();
  });

  it('converts between texts, bytes and hexadecimal digits', () => {
    expect(str2hex('Aÿ')).toBe('41ff');
    expect(buf2hex(stringToBytes('Aÿ'))).toBe('41ff');
    expect(bytesToString(hexStringToByte('41ff'))).toBe('Aÿ');
    expect(hexStringToByte().byteLength).toBe(0);
    // The vector consists of decimal digits, whose character codes 0x30 to 0x39 each give a "3"
    // and the digit itself.
    expect(getRandomIv()).toMatch(/^(3\d){16}$/);
  });

  it('returns the requested number of random digits', () => {
    // For 15 digits, 8 bytes are drawn and the sixteenth digit is cut off.
    const drawn = [8, 8, 15].map(generateRandomBytes);
    expect(drawn.map((text) => text.length)).toEqual([8, 8, 15]);
    expect(drawn.join('')).toMatch(/^[\da-f]+$/);
    expect(drawn[0]).not.toBe(drawn[1]);
  });
});
