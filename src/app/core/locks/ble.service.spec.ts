/*
 * Drives the BLE service through sessions and commands, with Bluetooth and the cloud replaced by
 * fakes. A test plays both other sides by hand: respond answers the latest cloud request,
 * sendFromLock delivers messages from the lock, and written collects what the service sends to it.
 * The order matters, since a session goes from the cloud to the lock, back to the cloud with the
 * lock's key data, and ends with the cloud's part of the key.
 */
import { TestBed } from '@angular/core/testing';
import { cbc } from '@noble/ciphers/aes.js';
import { Bluetooth } from '../../platform/bluetooth/bluetooth';
import { HttpErrorObject } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { BLEService } from './ble.service';

const mac = 'A4:CF:12:00:01:07';
const id = 'a4cf12000107';
/**
 * One byte for each letter, so only for characters up to code 255.
 */
const bytesOf = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

describe('BLEService', () => {
  let ble: BLEService;
  let written: Record<string, unknown>[];
  /** Requests to the cloud. */
  let requests: { action: string; bytes?: string }[];
  /** The cloud's response to the last request; undefined for an error. */
  let respond: (reply?: object) => void;
  let sendFromLock: (...lines: object[]) => void;

  // Waits for a timer, by which time pending promise callbacks have run.
  const settled = () => new Promise((done) => setTimeout(done));
  const keys = { c: 'KEYS_EXC', ss: 1, bytes: 'b', iv: 'i' };
  const session = { c: 'SESS', ss: '1', sid: 7, bt: 80 };

  beforeEach(async () => {
    written = [];
    requests = [];
    const characteristic = {
      service: 's',
      characteristic: 'c',
      properties: ['Notify', 'WriteWithoutResponse'],
    };
    const bluetooth: Partial<Bluetooth> = {
      isEnabled: async () => true,
      disconnect: async () => undefined,
      connect: async () => [characteristic],
      requestMtu: async () => undefined,
      // Each message travels as JSON ended by a line break.
      subscribe: async (_id, _at, onBytes) =>
        void (sendFromLock = (...lines) =>
          lines.forEach((one) => onBytes(bytesOf(JSON.stringify(one) + '\n')))),
      // Parses each write by itself, so a message has to arrive in a single write.
      write: async (_id, _at, bytes) =>
        void written.push(JSON.parse(String.fromCharCode(...bytes)) as Record<string, unknown>),
    };
    const ds = {
      postLockSession: (
        step: (typeof requests)[0],
        ok: (reply: object) => void,
        err: (failure?: HttpErrorObject) => void,
      ) => {
        requests.push(step);
        respond = (reply) => (reply ? ok(reply) : err());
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

  /** Opens a session and returns its key. */
  async function open() {
    const opened = ble.establishSession2(mac, id, false);
    respond({ status: 1, msg: { hello: 1 } });
    await settled();
    // The second cloud request must go out during this call, as respond would otherwise still
    // answer the first.
    sendFromLock(session, keys);
    respond({ status: 1, msg: ' 12345678 ' });
    expect(await opened).toEqual(session);
    // Eight characters from the app and eight from the cloud, without its spaces, make the 16
    // bytes of an AES-128 key.
    return `${requests[0]!.bytes}12345678`;
  }

  it('opens a session with the cloud’s messages, and encrypts commands with its key', async () => {
    const key = await open();
    expect(written).toEqual([{ hello: 1 }]);
    expect(requests[1]).toMatchObject({ action: 'ex_keys2', bytes: 'b', meta: 'i', device_id: id });

    const unlocked = ble.operateLock(false, mac);
    await settled();
    // Repeated session messages and invalid ones are no response to the command.
    sendFromLock(session, keys, [], { session: 'on' });
    // The timer wins the race as long as the command is unanswered.
    const early = Promise.race([unlocked.then(() => 'done'), settled().then(() => 'pending')]);
    expect(await early).toBe('pending');
    const { p, iv } = written[1] as { p: string; iv: string };
    // Both parts are Base64; the 24 bytes of the command are padded to 32 for CBC.
    const plain = cbc(bytesOf(key), bytesOf(atob(iv))).decrypt(bytesOf(atob(p)));
    expect(new TextDecoder().decode(plain)).toBe('{"c":"UNLOCK","m":"S_E"}');
    sendFromLock({ ss: 1 });
    await unlocked;
  });

  // An m of '110' decides over ss: 0, which alone gives EA003.
  it.each([
    ['EA001', { session: 'end' }],
    ['EA003', { ss: 0 }],
    ['EA003', { success: '0' }],
    ['E206', { ss: 0, m: '110' }],
  ])('fails with %s when the lock refuses a command', async (code, message) => {
    await open();
    const locked = ble.operateLock(true, mac);
    // Sent before anything is awaited, so the service must take responses as soon as the command
    // is called.
    sendFromLock(message);
    await expect(locked).rejects.toMatchObject({ code });
  });

  it('creates a new key for the next session, and ignores a late part of the last one', async () => {
    await open();
    const exchanged = ble.exchangeKeys(mac, id);
    respond({ status: 1, msg: 'm' });
    await settled();
    sendFromLock({ ss: 1, bytes: 'b', iv: 'i' });
    await settled();
    // Ends the session while the cloud's part of the key is still on its way; that part then opens
    // nothing, and the next command fails.
    sendFromLock({ session: 'end' });
    respond({ status: 1, msg: '87654321' });
    await exchanged;
    await expect(ble.operateLock(true, mac)).rejects.toMatchObject({ code: 'EA001' });
    void ble.establishSession2(mac, id, false);
    expect(requests.at(-1)!.bytes).toMatch(/^[0-9a-f]{8}$/);
    expect(requests.at(-1)!.bytes).not.toBe(requests[0]!.bytes);
  });

  it.each([
    ['the cloud does not respond', undefined, undefined, { api_failed: true }],
    ['the cloud returns no message', { status: 0, msg: 'm' }, undefined, { code: 'E205' }],
    [
      'the lock is in configuration mode',
      { status: 1, msg: 'm' },
      { ss: 0, m: '110' },
      { code: 'E206' },
    ],
    ['the lock refuses', { status: '1', msg: 'm' }, { ss: 0 }, { code: 'E201' }],
  ])('opens no session when %s', async (_why, reply, message, failure) => {
    const opened = ble.establishSession(mac, id);
    // Attached before the failure happens, so the rejection does not count as unhandled.
    const outcome = expect(opened).rejects.toMatchObject(failure);
    respond(reply);
    await settled();
    if (message) sendFromLock(message);
    await outcome;
  });

  it('returns the dongle’s key when the lock has stored it', async () => {
    await open();
    const key = ble.sendOfflineKeyToDongle(mac, 'dongle');
    sendFromLock({ ss: '1' });
    expect(await key).toMatch(/^[0-9a-f]{32}$/);
  });
});
