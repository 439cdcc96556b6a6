import { inject, Service } from '@angular/core';
import { encryptMessage, generateRandomBytes, str2hex } from '../utils/ciphers';
import { LockErrorRecord } from '../model/lock';
import { DataService } from '../rest/data.service';
import { LockFailureCode } from './lock-failures';
import { LockSdkBridge } from './lock-sdk-bridge';
import { LockMessage } from './serial-link';

type SessionStep = Parameters<DataService['postLockSession']>[0];

/** Locks may send numbers as texts. */
const equalsNumber = (value: unknown, number: number) => value !== null && Number(value) === number;
const isRefusal = (message: LockMessage) =>
  equalsNumber(message?.ss, 0) || equalsNumber(message?.success, 0);
/** Messages about the session may arrive during a command; they are no response to it. */
const isSessionMessage = ({ session, c }: Record<string, unknown>) =>
  !!session || c === 'SESS' || c === 'KEYS_EXC';

/**
 * Operates this brand's locks over Bluetooth, in sessions whose messages the cloud creates. Methods reject
 * with a `LockErrorRecord` and have no timeout.
 */
@Service()
export class BLEService extends LockSdkBridge {
  private readonly ds = inject(DataService);

  /** The phone's half of the session key; a new one is created for each session. */
  private phoneKeyPart: string | undefined;
  private key: string | undefined;

  /** Resolves to the battery level, if the lock reports one. */
  async establishSession(mac_id: string, device_id: string): Promise<number | undefined> {
    const opening = await this.requestMessage({ action: 'start', device_id }, 'E205');
    return this.exchange(mac_id, opening, 'E203', (message, { done, fail }) => {
      if (message?.session === 'end') return;
      if (!message) fail('E202');
      else if (equalsNumber(message.ss, 1) && message.sid) done(Number(message.bt) || undefined);
      else fail(equalsNumber(message.ss, 0) && equalsNumber(message.m, 110) ? 'E206' : 'E201');
    });
  }

  /** Creates the key for the session that `establishSession` has opened. */
  async exchangeKeys(mac_id: string, device_id: string): Promise<void> {
    const bytes = this.getRandomBytes();
    const opening = await this.requestMessage({ action: 'ex_keys1', bytes, device_id }, 'E303');
    const material = await this.exchange<LockMessage>(
      mac_id,
      opening,
      'E301',
      (message, { done, fail }) => {
        if (equalsNumber(message?.ss, 1)) done(message);
        else if (equalsNumber(message?.success, 0)) fail('E402');
      },
    );
    await this.completeKey(material, device_id, 'E401');
  }

  /**
   * Opens a session and creates its key in one step. Resolves to the lock's message about the session, or
   * to undefined when the lock has already ended it.
   */
  async establishSession2(mac_id: string, device_id: string, long: boolean): Promise<LockMessage> {
    const bytes = this.getRandomBytes();
    const start = { action: 'start_with_bytes', device_id, long, bytes } as const;
    const opening = await this.requestMessage(start, 'EP205');
    let session: LockMessage;
    let keyed: Promise<void> | undefined;
    return this.exchange(mac_id, opening, 'EP203', (message, { done, fail }) => {
      if (message?.session === 'end') return done(undefined);
      if (equalsNumber(message?.m, 110)) return fail('E206');
      if (!message || equalsNumber(message.success, 0)) return fail('EP401');
      if (!equalsNumber(message.ss, 1)) return;
      if (message.c === 'KEYS_EXC') keyed ??= this.completeKey(message, device_id, 'EP401');
      if (message.c === 'SESS' && message.sid) session = message;
      keyed?.then(
        () => session && done(session),
        () => fail('EP401'),
      );
    });
  }

  async endSession(mac_id: string, device_id: string): Promise<void> {
    const ending = await this.requestMessage({ action: 'end', device_id }, 'E503');
    await this.exchange<void>(mac_id, ending, 'E501', (message, { done }) => {
      if (message?.session === 'end') done();
    });
    await this.disconnectToDevice(mac_id);
  }

  operateLock = (lock: boolean, mac_id: string): Promise<void> =>
    this.command(
      mac_id,
      { c: lock ? 'LOCK' : 'UNLOCK', m: 'S_E' },
      (message) => !!message && !isSessionMessage(message),
    );

  /** `settings` is JSON. */
  sendConfig = (settings: string, mac_id: string): Promise<void> =>
    this.command(mac_id, { c: 'CFG', m: settings }, (message) => message?.ss === 'CFG_DONE');

  /** Creates a key with which a dongle can operate the lock, and returns it for the dongle. */
  async sendOfflineKeyToDongle(mac_id: string, dongle: string, stay = false): Promise<string> {
    const key = str2hex(generateRandomBytes(16));
    const command = { c: 'INIT_OFFLINE_PAIR', m1: { dev: dongle, key } };
    await this.command(mac_id, command, (message) => equalsNumber(message?.ss, 1));
    // The lock has stored the key: a failure to disconnect does not matter.
    if (!stay) await this.disconnectToDevice(mac_id).catch(() => undefined);
    return key;
  }

  override release() {
    this.clearSession();
    return super.release();
  }

  protected override onMessage(message: LockMessage) {
    if (message?.session === 'end') this.clearSession();
    super.onMessage(message);
  }

  private clearSession = () => (this.phoneKeyPart = this.key = undefined);

  private getRandomBytes = () => (this.phoneKeyPart ??= generateRandomBytes(8));

  private async command(
    mac_id: string,
    command: object,
    isDone: (message: LockMessage) => boolean,
  ) {
    if (!this.key) throw this.failure('EA001');
    const { enc_message: p, iv } = encryptMessage(JSON.stringify(command), str2hex(this.key));
    const frame = JSON.stringify({ e: 's', p, iv });
    await this.exchange<void>(mac_id, frame, 'EA002', (message, { done, fail }) => {
      if (message?.session === 'end') fail('EA001');
      else if (isRefusal(message)) fail(equalsNumber(message?.m, 110) ? 'E206' : 'EA003');
      else if (isDone(message)) done();
    });
  }

  /** Gets the cloud's half of the session key. */
  private async completeKey(material: LockMessage, device_id: string, invalid: LockFailureCode) {
    const { phoneKeyPart } = this;
    const { bytes, iv: meta } = material ?? {};
    const cloudKeyPart = await this.askCloud(
      { action: 'ex_keys2', bytes, meta, device_id },
      invalid,
    );
    // The lock may have ended the session meanwhile.
    if (phoneKeyPart && phoneKeyPart === this.phoneKeyPart)
      this.key = phoneKeyPart + String(cloudKeyPart).trim();
  }

  private requestMessage = async (step: SessionStep, invalid: LockFailureCode) =>
    JSON.stringify(await this.askCloud(step, invalid));

  /** Returns the cloud's message for the lock, or the cloud's half of the key. */
  private async askCloud(step: SessionStep, invalid: LockFailureCode): Promise<unknown> {
    const cloudFailure: LockErrorRecord = { head: '', message: '', code: '', api_failed: true };
    const { status, msg } = await new Promise<{ status?: unknown; msg?: unknown }>((ok, err) =>
      this.ds.postLockSession(
        step,
        (reply) => ok(Object(reply) as { status?: unknown }),
        () => err(cloudFailure),
      ),
    );
    if (!equalsNumber(status, 1) || !msg) throw this.failure(invalid);
    return msg;
  }
}
