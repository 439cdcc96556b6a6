import { TestBed } from '@angular/core/testing';
import { cbc } from '@noble/ciphers/aes.js';
import { Bluetooth } from '../../platform/bluetooth/bluetooth';
import { HttpErrorObject } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { BLEService } from './ble.service';

const [mac, id] = ['A4:CF:12:00:01:07', 'a4cf12000107'];
const bytesOf = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

describe('BLEService', () => {
  let ble: BLEService;
  let written: Record<string, unknown>[];
  /** What the cloud was asked for, and how it answers the last question. */
  let asked: { action: string; bytes?: string }[];
  let answer: (reply?: object) => void;
  let say: (...lines: object[]) => void;

  const settled = () => new Promise((done) => setTimeout(done));
  const keys = { c: 'KEYS_EXC', ss: 1, bytes: 'b', iv: 'i' };
  const session = { c: 'SESS', ss: '1', sid: 7, bt: 80 };

  beforeEach(async () => {
    [written, asked] = [[], []];
    const line = {
      service: 's',
      characteristic: 'c',
      properties: ['Notify', 'WriteWithoutResponse'],
    };
    const bluetooth: Partial<Bluetooth> = {
      isEnabled: async () => true,
      disconnect: async () => undefined,
      connect: async () => [line],
      requestMtu: async () => undefined,
      subscribe: async (_id, _at, heard) =>
        void (say = (...lines) =>
          lines.forEach((one) => heard(bytesOf(JSON.stringify(one) + '\n')))),
      write: async (_id, _at, bytes) =>
        void written.push(JSON.parse(String.fromCharCode(...bytes)) as Record<string, unknown>),
    };
    const ds = {
      postLockSession: (
        step: (typeof asked)[0],
        ok: (reply: object) => void,
        err: (failure?: HttpErrorObject) => void,
      ) => {
        asked.push(step);
        answer = (reply) => (reply ? ok(reply) : err());
      },
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: Bluetooth, useValue: bluetooth },
        { provide: DataService, useValue: ds },
      ],
    });
    ble = TestBed.inject(BLEService);
    await ble.establishConnection(mac);
  });

  /** Opens a session with its key, and answers the key. */
  async function open() {
    const opened = ble.establishSession2(mac, id, false);
    answer({ status: 1, msg: { hello: 1 } });
    await settled();
    say(session, keys);
    answer({ status: 1, msg: ' 12345678 ' });
    expect(await opened).toEqual(session);
    return `${asked[0]!.bytes}12345678`;
  }

  it("opens a session with the cloud's messages, and commands the lock with its key", async () => {
    const key = await open();
    expect(written).toEqual([{ hello: 1 }]);
    expect(asked[1]).toMatchObject({ action: 'ex_keys2', bytes: 'b', meta: 'i', device_id: id });

    const unlocked = ble.operateLock(false, mac);
    await settled();
    // It speaks of its session once more, and nonsense.
    say(session, keys, [], { session: 'on' });
    const early = Promise.race([unlocked.then(() => 'obeyed'), settled().then(() => 'silent')]);
    expect(await early).toBe('silent');
    const { p, iv } = written[1] as { p: string; iv: string };
    const plain = cbc(bytesOf(key), bytesOf(atob(iv))).decrypt(bytesOf(atob(p)));
    expect(new TextDecoder().decode(plain)).toBe('{"c":"UNLOCK","m":"S_E"}');
    say({ ss: 1 });
    await unlocked;
  });

  it.each([
    ['EA001', { session: 'end' }],
    ['EA003', { ss: 0 }],
    ['EA003', { success: '0' }],
    ['E206', { ss: 0, m: '110' }],
  ])('says %s when the lock does not obey', async (code, said) => {
    await open();
    const locked = ble.operateLock(true, mac);
    say(said);
    await expect(locked).rejects.toMatchObject({ code });
  });

  it('makes a new part of the key for the next session, and drops a late part of the last one', async () => {
    await open();
    const exchanged = ble.exchangeKeys(mac, id);
    answer({ status: 1, msg: 'm' });
    await settled();
    say({ ss: 1, bytes: 'b', iv: 'i' });
    await settled();
    say({ session: 'end' });
    answer({ status: 1, msg: '87654321' });
    await exchanged;
    await expect(ble.operateLock(true, mac)).rejects.toMatchObject({ code: 'EA001' });
    void ble.establishSession2(mac, id, false);
    expect(asked.at(-1)!.bytes).toMatch(/^[0-9a-f]{8}$/);
    expect(asked.at(-1)!.bytes).not.toBe(asked[0]!.bytes);
  });

  it.each([
    ['the cloud does not answer', undefined, undefined, { api_failed: true }],
    ['the cloud has no message', { status: 0, msg: 'm' }, undefined, { code: 'E205' }],
    [
      'the lock waits for its configuration',
      { status: 1, msg: 'm' },
      { ss: 0, m: '110' },
      { code: 'E206' },
    ],
    ['the lock says something else', { status: '1', msg: 'm' }, { ss: 0 }, { code: 'E201' }],
  ])('opens no session when %s', async (_why, reply, said, failure) => {
    const opened = ble.establishSession(mac, id);
    const outcome = expect(opened).rejects.toMatchObject(failure);
    answer(reply);
    await settled();
    if (said) say(said);
    await outcome;
  });

  it("answers the dongle's key once the lock has it", async () => {
    await open();
    const key = ble.sendOfflineKeyToDongle(mac, 'dongle');
    say({ ss: '1' });
    expect(await key).toMatch(/^[0-9a-f]{32}$/);
  });
});
