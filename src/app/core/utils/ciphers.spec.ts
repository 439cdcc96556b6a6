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

// The secrets come from openssl and python3.
describe('ciphers', () => {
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

  it.each([
    ['iKJLtXsa5SyVET4dxRW3gHmgtL9aZ3TNoFD+RniNzrs=', '{"relays":[1,0], "power": 4}'],
    ['lpLGd/EgaJRiuWvh1dLuuQ==', '0123456789abcdef'],
  ])('reads a device report without its padding and control characters', (payload, text) => {
    expect(getMqttPayload(payload, btoa('4826159370264815'), key)).toBe(text);
  });

  it('gives no text for a report that it cannot read, and keeps the key out of the log', () => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    expect(getMqttPayload('bm8=', btoa('4826159370264815'), key)).toBeUndefined();
    expect(getMqttPayload('%', '', key)).toBeUndefined();
    expect(log.mock.calls.join()).not.toContain(key);
    log.mockRestore();
  });

  it.each([
    ['0x0f', '0xff', '0xf0'],
    ['0x20df10ef20df10ef20df', '123456789012345678901234567890', '0x18ee92f29d39cc0315ed02a0d'],
    ['7', '7', '0x0'],
    ['', '0xff', ''],
  ])('combines %s and %s', (a, b, masked) => {
    expect(XORStrings(a, b)).toBe(masked);
  });

  it('fails on a code that is no number', () => {
    expect(() => XORStrings('1 2', '0xff')).toThrow();
  });

  it.each([
    ['abc', 'jJWY'],
    ['päss wörd!', '==QIkJn93ByczROc'],
    ['', ''],
  ])('turns the Wi-Fi password "%s" into the form of the devices', (password, sent) => {
    expect(getConfigWiFiPass(password)).toBe(sent);
  });

  it('refuses a Wi-Fi password that devices cannot take', () => {
    expect(() => getConfigWiFiPass('ключ')).toThrow();
  });

  it('converts texts, bytes and hexadecimal digits into each other', () => {
    expect(str2hex('Aÿ')).toBe('41ff');
    expect(buf2hex(stringToBytes('Aÿ'))).toBe('41ff');
    expect(bytesToString(hexStringToByte('41ff'))).toBe('Aÿ');
    expect(hexStringToByte().byteLength).toBe(0);
    expect(getRandomIv()).toMatch(/^(3\d){16}$/);
  });

  it('draws as many random digits as asked for', () => {
    const drawn = [8, 8, 15].map(generateRandomBytes);
    expect(drawn.map((text) => text.length)).toEqual([8, 8, 15]);
    expect(drawn.join('')).toMatch(/^[\da-f]+$/);
    expect(drawn[0]).not.toBe(drawn[1]);
  });
});
