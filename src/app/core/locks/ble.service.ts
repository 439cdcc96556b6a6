import { inject, Service } from '@angular/core';
import { encryptMessage, generateRandomBytes, str2hex } from '../utils/ciphers';
import { LockErrorRecord } from '../model/lock';
import { DataService } from '../rest/data.service';
import { LockFailureCode } from './lock-failures';
import { LockSdkBridge } from './lock-sdk-bridge';
import { LockMessage } from './serial-link';

type SessionStep = Parameters<DataService['postLockSession']>[0];

/** Devices write numbers also as texts. */
const equalsNumber = (value: unknown, number: number) => value !== null && Number(value) === number;
const isRefusal = (said: LockMessage) =>
  equalsNumber(said?.ss, 0) || equalsNumber(said?.success, 0);
/** Whether a lock speaks of its session, which says nothing of a command. */
const isSessionMessage = ({ session, c }: Record<string, unknown>) =>
  !!session || c === 'SESS' || c === 'KEYS_EXC';

/**
 * The platform's own locks over Bluetooth. The cloud makes the messages that open a session, and the
 * phone carries them unread; with the session's key it encrypts its commands. All that fails, rejects
 * with a `LockErrorRecord`; nobody but the caller limits the time that anything takes.
 */
@Service()
export class BLEService extends LockSdkBridge {
  private readonly ds = inject(DataService);

  /** The phone's part of the key: the same for every exchange until the lock ends the session. */
  private phoneKeyPart: string | undefined;
  private key: string | undefined;

  /** Opens a session; answers the battery's level when the lock tells one. */
  async establishSession(mac_id: string, device_id: string): Promise<number | undefined> {
    const opening = await this.requestMessage({ action: 'start', device_id }, 'E205');
    return this.exchange(mac_id, opening, 'E203', (said, { done, fail }) => {
      if (said?.session === 'end') return;
      if (!said) fail('E202');
      else if (equalsNumber(said.ss, 1) && said.sid) done(Number(said.bt) || undefined);
      else fail(equalsNumber(said.ss, 0) && equalsNumber(said.m, 110) ? 'E206' : 'E201');
    });
  }

  /** Agrees with the lock on the key of the session that was opened before. */
  async exchangeKeys(mac_id: string, device_id: string): Promise<void> {
    const bytes = this.getRandomBytes();
    const opening = await this.requestMessage({ action: 'ex_keys1', bytes, device_id }, 'E303');
    const material = await this.exchange<LockMessage>(
      mac_id,
      opening,
      'E301',
      (said, { done, fail }) => {
        if (equalsNumber(said?.ss, 1)) done(said);
        else if (equalsNumber(said?.success, 0)) fail('E402');
      },
    );
    await this.completeKey(material, device_id, 'E401');
  }

  /**
   * Opens a session and agrees on its key in one go; answers what the lock says of the session, or
   * nothing when it has ended it already.
   */
  async establishSession2(mac_id: string, device_id: string, long: boolean): Promise<LockMessage> {
    const bytes = this.getRandomBytes();
    const start = { action: 'start_with_bytes', device_id, long, bytes } as const;
    const opening = await this.requestMessage(start, 'EP205');
    let session: LockMessage;
    let keyed: Promise<void> | undefined;
    return this.exchange(mac_id, opening, 'EP203', (said, { done, fail }) => {
      if (said?.session === 'end') return done(undefined);
      if (equalsNumber(said?.m, 110)) return fail('E206');
      if (!said || equalsNumber(said.success, 0)) return fail('EP401');
      if (!equalsNumber(said.ss, 1)) return;
      if (said.c === 'KEYS_EXC') keyed ??= this.completeKey(said, device_id, 'EP401');
      if (said.c === 'SESS' && said.sid) session = said;
      keyed?.then(
        () => session && done(session),
        () => fail('EP401'),
      );
    });
  }

  /** Ends the session and then the connection. */
  async endSession(mac_id: string, device_id: string): Promise<void> {
    const ending = await this.requestMessage({ action: 'end', device_id }, 'E503');
    await this.exchange<void>(mac_id, ending, 'E501', (said, { done }) => {
      if (said?.session === 'end') done();
    });
    await this.disconnectToDevice(mac_id);
  }

  /** Turns the bolt. */
  operateLock = (lock: boolean, mac_id: string): Promise<void> =>
    this.command(
      mac_id,
      { c: lock ? 'LOCK' : 'UNLOCK', m: 'S_E' },
      (said) => !!said && !isSessionMessage(said),
    );

  /** `settings` is the JSON text of what the lock shall do from now on. */
  sendConfig = (settings: string, mac_id: string): Promise<void> =>
    this.command(mac_id, { c: 'CFG', m: settings }, (said) => said?.ss === 'CFG_DONE');

  /** Gives the lock a new key with which a dongle may operate it, and answers that for the dongle. */
  async sendOfflineKeyToDongle(mac_id: string, dongle: string, stay = false): Promise<string> {
    const key = str2hex(generateRandomBytes(16));
    const command = { c: 'INIT_OFFLINE_PAIR', m1: { dev: dongle, key } };
    await this.command(mac_id, command, (said) => equalsNumber(said?.ss, 1));
    // The lock has taken the key, whether or not the link ends as it should.
    if (!stay) await this.disconnectToDevice(mac_id).catch(() => undefined);
    return key;
  }

  /** The session ends with its connection. */
  override release() {
    this.clearSession();
    return super.release();
  }

  /** The end of a session is heard whoever listens. */
  protected override onMessage(said: LockMessage) {
    if (said?.session === 'end') this.clearSession();
    super.onMessage(said);
  }

  private clearSession = () => (this.phoneKeyPart = this.key = undefined);

  private getRandomBytes = () => (this.phoneKeyPart ??= generateRandomBytes(8));

  private async command(mac_id: string, command: object, isDone: (said: LockMessage) => boolean) {
    if (!this.key) throw this.failure('EA001');
    const { enc_message: p, iv } = encryptMessage(JSON.stringify(command), str2hex(this.key));
    const frame = JSON.stringify({ e: 's', p, iv });
    await this.exchange<void>(mac_id, frame, 'EA002', (said, { done, fail }) => {
      if (said?.session === 'end') fail('EA001');
      else if (isRefusal(said)) fail(equalsNumber(said?.m, 110) ? 'E206' : 'EA003');
      else if (isDone(said)) done();
    });
  }

  /** Completes the key with the cloud's part. */
  private async completeKey(material: LockMessage, device_id: string, invalid: LockFailureCode) {
    const own = this.phoneKeyPart;
    const { bytes, iv: meta } = material ?? {};
    const rest = await this.askCloud({ action: 'ex_keys2', bytes, meta, device_id }, invalid);
    // The lock may have ended the session meanwhile.
    if (own && own === this.phoneKeyPart) this.key = own + String(rest).trim();
  }

  private requestMessage = async (step: SessionStep, invalid: LockFailureCode) =>
    JSON.stringify(await this.askCloud(step, invalid));

  /** What the cloud has to say to the lock, or for the last step to the phone. */
  private async askCloud(step: SessionStep, invalid: LockFailureCode): Promise<unknown> {
    const untold: LockErrorRecord = { head: '', message: '', code: '', api_failed: true };
    const { status, msg } = await new Promise<{ status?: unknown; msg?: unknown }>((ok, err) =>
      this.ds.postLockSession(
        step,
        (reply) => ok(Object(reply) as { status?: unknown }),
        () => err(untold),
      ),
    );
    if (!equalsNumber(status, 1) || !msg) throw this.failure(invalid);
    return msg;
  }
}
