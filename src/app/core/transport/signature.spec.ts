import { sign } from './signature';

describe('sign', () => {
  // Calculated with Python's hmac module, the first one also with "openssl dgst -sha256 -hmac".
  const vectors: [secret: string, apikey: string, timeMs: number, meta: string, meta1: string][] = [
    [
      'S',
      'K1',
      1734567890123,
      '683d14f9adb1aee77b21daa2e0cdb3cda6b186ce61cb565bfc035ac438a2409b',
      '345678901',
    ],
    [
      'wörd secret',
      'Ab_9-',
      1700000000999,
      'bdcfe8da73a689f0a1575e16d870af75423efeec37dcafa9f526823518aac94f',
      '000000009',
    ],
  ];
  it.each(vectors)('%s over %s at %s', (secret, apikey, timeMs, meta, meta1) => {
    expect(sign(secret, apikey, timeMs)).toEqual({ meta, meta1 });
  });
});
