import { inject, Service, signal } from '@angular/core';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { delay } from '../../core/delay';
import { Say } from '../../core/dialogs/say.service';
import { EventsService } from '../../core/events.service';
import { deviceIDToMacID } from '../../core/utils/devices';
import { BLEService } from '../../core/locks/ble.service';
import { UserDevice } from '../../core/model/device';
import { DeviceMessage } from '../../core/model/device-message';
import { LockErrorRecord, LockRecord } from '../../core/model/lock';
import { TimedAttempt, timedAttempts } from '../../core/pages/timed-attempt';
import { onAppEvent } from '../../core/pages/on-app-event';
import { DataService } from '../../core/rest/data.service';
import { Request, successOf } from '../../core/requests';
import { parseKeyRefusal } from './key-refusal';
import { RepairingOffer } from './repairing-offer';

type PairableLock = UserDevice & Pick<LockRecord, 'paired_ud'>;
export type PairingPhase = 'connecting' | 'session' | 'key' | 'dongle' | 'recording';

const testTimeoutMs = 20_000;
/** The dongle needs a moment to find the lock after it has disconnected from the phone. */
const reconnectDelayMs = 1500;
/** Deadlines from the start of the pairing, by phase, with their errors. */
const phaseTimeouts: [phase: PairingPhase, ms: number, code: string, message: string][] = [
  ['connecting', 10_000, 'ET002', 'PairLockPage.makeSureTurned2'],
  ['session', 25_000, 'ET003', 'PairLockPage.makeSureTurned2'],
  ['key', 35_000, 'ET004', 'PairLockPage.makeSureTurned2'],
  ['dongle', 45_000, 'ET005', 'PairLockPage.makeSureTurned'],
];

/** Never settles once the attempt has ended. */
const whileCurrent = <Answer>(attempt: TimedAttempt, work: Promise<Answer>) =>
  new Promise<Answer>(
    (done, fail) => void work.then(attempt.ifCurrent(done), attempt.ifCurrent(fail)),
  );

/** Rejects with `refusal` if the request fails. */
const sendOrThrow = async (request: Request<unknown>, refusal: LockErrorRecord) => {
  if (!(await successOf(request))) throw refusal;
};

/** Gives a dongle the key to operate a lock. Results of earlier attempts are ignored. */
@Service({ autoProvided: false })
export class DonglePairing {
  /** "choice" until the dongle has responded. */
  readonly phase = signal<'choice' | PairingPhase | 'done' | 'failed'>('choice');
  readonly isTesting = signal(false);
  readonly err_obj = signal<LockErrorRecord>({ head: '', message: '', code: '' });
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly repairingOffer = inject(RepairingOffer);
  private readonly say = inject(Say);
  private readonly startAttempt = timedAttempts();
  private attempt: TimedAttempt | undefined;
  /** A lock that may no longer accept its dongle: it replaces the key before the dongle has the new one. */
  private unpairedLock: UserDevice | undefined;
  private hasLeft = false;
  private handleMqttResponse: (message: DeviceMessage) => void = () => undefined;

  constructor() {
    onAppEvent('_mqt', (message) => this.handleMqttResponse(message));
  }

  /** Pairs them only if the dongle responds: otherwise it would lose its current key. */
  testConnection(lock: PairableLock, dongle: UserDevice) {
    if (this.isTesting() || this.phase() !== 'choice') return;
    const attempt = (this.attempt = this.startAttempt());
    this.isTesting.set(true);
    const onOnline = attempt.ifCurrent(() => {
      this.isTesting.set(false);
      void this.startProcess(lock, dongle);
    });
    attempt.after(testTimeoutMs, () => {
      this.stop();
      this.say.alert('PairLockPage.unable', 'PairLockPage.unableDesc');
    });
    const { wd_id } = dongle;
    // The message may also say that the dongle is offline.
    const check = () => this.mqtt.whatsMyStatus(wd_id) && onOnline();
    this.handleMqttResponse = ({ device_id }) => device_id === wd_id && check();
    this.mqtt.unsafePublish(wd_id, null, null, true);
    check();
  }

  /** Cancels a test or pairing, and shows the choice again. */
  readonly stop = () => {
    // The cloud completes this phase on its own.
    if (this.phase() === 'recording') return;
    this.end();
    if (this.phase() !== 'done') this.phase.set('choice');
  };

  /** Call when the user leaves the page. */
  leave() {
    this.hasLeft = true;
    this.stop();
    this.offerRepairing();
  }

  private offerRepairing() {
    // The cloud completes this phase on its own.
    if (!this.unpairedLock || this.phase() === 'recording') return;
    void this.repairingOffer.show(this.unpairedLock);
    this.unpairedLock = undefined;
  }

  private async startProcess(lock: PairableLock, dongle: UserDevice) {
    const { ble, ds } = this;
    this.phase.set('connecting');
    this.hasLeft = false;
    let attempt = (this.attempt = this.startAttempt());
    try {
      await whileCurrent(attempt, ble.requireBluetooth());
    } catch (failure) {
      return this.fail(failure as LockErrorRecord);
    }
    // The deadlines start only now: users may need time to enable Bluetooth.
    attempt = this.attempt = this.startAttempt();
    for (const [phase, ms, code, message] of phaseTimeouts)
      attempt.after(ms, () => {
        if (this.phase() === phase) this.fail(this.failure(code, 'PairLockPage.tooLong', message));
      });
    const runPhase = <Answer>(phase: PairingPhase, work: Promise<Answer>) => {
      this.phase.set(phase);
      return whileCurrent(attempt, work);
    };
    try {
      const connecting = ble.establishConnection(deviceIDToMacID(lock.wd_id));
      const { mac_id } = await runPhase('connecting', connecting);
      await runPhase('session', ble.establishSession2(mac_id, lock.wd_id, true));
      const id = dongle.device_info?.device_id2 ?? '';
      if (lock.paired_ud?._id === dongle._id) this.unpairedLock = lock;
      const key = await runPhase('key', ble.sendOfflineKeyToDongle(mac_id, id));
      await whileCurrent(attempt, delay(reconnectDelayMs));
      // The dongle may report before the cloud responds.
      const receipt = this.awaitReceipt(dongle);
      const body = { device: lock.wd_id, dongle: dongle.wd_id, key };
      const notSent = this.failure('EP30X');
      await whileCurrent(
        attempt,
        sendOrThrow((ok, err) => ds.postSendOfflineKey(body, ok, err), notSent),
      );
      const refusal = parseKeyRefusal(await runPhase('dongle', receipt));
      if (refusal) return this.fail(this.failure('EP30X', refusal.head, refusal.message));
      const pairing = { device: lock._id, paired_ud: dongle._id };
      const notRecorded = this.failure('EP60S');
      await runPhase(
        'recording',
        sendOrThrow((ok, err) => ds.postPairedUDforADevice(pairing, ok, err, true), notRecorded),
      );
      attempt.end();
      this.unpairedLock = undefined;
      this.phase.set('done');
      // The lock's screen uses the dongle from now on.
      this.events.publish('REFRESH_DEVICES', {});
    } catch (failure) {
      this.fail(failure as LockErrorRecord);
    }
  }

  /** Resolves to the dongle's report about the key. */
  private awaitReceipt = ({ wd_id }: UserDevice) =>
    new Promise<unknown>((done) => {
      const { LOCK_OFFLINE_KEY_RECEIVED } = this.mqtt.getEventConstants();
      this.handleMqttResponse = ({ device_id, ev }) => {
        if (device_id === wd_id && typeof ev === 'object' && ev.name === LOCK_OFFLINE_KEY_RECEIVED)
          done(ev.val);
      };
    });

  private fail(failure: LockErrorRecord) {
    this.end();
    this.err_obj.set(failure);
    // The user has already been told that the cloud did not respond.
    this.phase.set(failure.api_failed ? 'choice' : 'failed');
    if (this.hasLeft) this.offerRepairing();
  }

  private failure(
    code: string,
    head = 'PairLockPage.couldNotPair',
    message = 'BLEService.someErrorOccurred',
  ): LockErrorRecord {
    return { code, head: this.say.translate(head), message: this.say.translate(message) };
  }

  private end() {
    this.attempt?.end();
    this.isTesting.set(false);
    void this.ble.release();
  }
}
