/*
 * Locks and unlocks a third-party lock, either through the cloud and a gateway or straight over
 * Bluetooth, and can read the lock's log to learn its state. Progress and results go to
 * LockOperationState: a command is added there first, then confirmed, or removed if it cannot take
 * effect any more. Both Bluetooth paths get their access data from findAccess, which also waits
 * for the battery reading and for the work started by prepare(), so that the lock is not given two
 * tasks at once.
 */
import { computed, inject, Service, signal } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { enabledTooLateError } from '../../core/locks/serial-link';
import { LockFinder, LockAccessProblem } from '../../core/locks/lock-finder';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { hasResponse, HttpErrorObject } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { detectSleep } from '../../core/sleep-detector';
import { LockAccessArgs, LockVendorSdk } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { PendingCredentials } from '../credentials/pending-credentials';
import { accessCheck, isAccessLost } from '../frame/access-check';
import { isRefusedByCloud } from '../frame/lock-action-state';
import { ShownLock } from '../frame/shown-lock';
import { withTimeout, isLockRefusal } from '../frame/lock-timeout';
import { isLastLocked } from '../settings/lock-log';
import { LockErrorCode } from './lock-error-texts';
import { FailedView, LockOperationState, mayHaveObeyedNote } from './lock-operation-state';
import { ThirdPartyLockBattery } from './third-party-lock-battery';

/** The vendor's error code for disabled remote unlocking. */
const REMOTE_UNLOCK_ERROR = -4043;
/** How long a lock may take to carry out a command. */
const timeoutMs = 30_000;

/**
 * The satisfies check makes the compiler demand a code for each LockAccessProblem, while the
 * literal types are kept, so that end() in findAccess accepts them as a LockErrorCode.
 */
const accessErrorCodes = {
  phone: 'ETTO105',
  bluetooth: 'ETTO102',
  internet: 'ETTO101',
  none: 'ETTO104',
  missing: 'ETTO104',
} as const satisfies Record<LockAccessProblem, string>;

/** Operates third-party locks through a gateway or over Bluetooth. */
@Service({ autoProvided: false })
export class ThirdPartyLockChannel {
  private readonly battery = inject(ThirdPartyLockBattery);
  private readonly ble = inject(BLEService);
  private readonly checkAccess = accessCheck();
  private readonly ds = inject(DataService);
  private readonly finder = inject(LockFinder);
  private readonly lock = inject(ShownLock);
  private readonly state = inject(LockOperationState);
  private readonly pendingCredentials = inject(PendingCredentials);

  readonly hasGateway = this.lock.hasGateway;
  /** Whether the phone can reach such locks over Bluetooth. */
  readonly hasBluetooth = inject(LockVendorSdk).isAvailable;
  /** The user prefers Bluetooth although there is a gateway. */
  readonly prefersBluetooth = signal(false);
  readonly usesGateway = computed(() => this.hasGateway() && !this.prefersBluetooth());

  /** Locks handle one command at a time: commands wait for this. */
  private whenFree: Promise<unknown> = Promise.resolve();

  /**
   * Replaces whenFree, so a Bluetooth operation that reaches its wait after this call lets the
   * battery reading and then the pending credentials go first. Gateway commands do not wait for
   * it.
   */
  prepare() {
    this.whenFree = this.battery.load().then(() => this.pendingCredentials.resolvePending());
  }

  operateViaGateway(locked: boolean) {
    const { state } = this;
    const command = state.addCommand(locked);
    const operation = state.start('command');
    const { GATEWAY_LOCK, GATEWAY_UNLOCK } = TT_API_INTENTS;
    this.ds.postTongGatewayApi(
      this.createBody(locked ? GATEWAY_LOCK : GATEWAY_UNLOCK),
      () => operation.end(state.confirmCommand(command)),
      (failure) => {
        // A command refused by the cloud is not carried out. After other failures, such as a
        // missing response, it stays listed because the lock may still obey.
        if (isRefusedByCloud(failure)) state.removeCommand(command);
        operation.end(this.toGatewayFailedView(locked, failure));
      },
      false,
      true,
    );
  }

  async operateViaBluetooth(locked: boolean) {
    const { state } = this;
    // The command is added only once the access data is there, so a failed lookup leaves no
    // command behind.
    const access = await this.findAccess(state.describeCommand(locked));
    if (!access) return;
    const command = state.addCommand(locked);
    const operation = state.start('command');
    // A later response still replaces this view.
    const timeoutView: FailedView = {
      phase: 'failed',
      failure: state.failure('ET004'),
      ...mayHaveObeyedNote,
    };
    // Uses show() instead of end(), which keeps the operation open for the result of the call
    // below.
    operation.after(timeoutMs, () => operation.show(timeoutView));
    try {
      await this.checkAccess(this.ble.tongTongOperateLock(locked, ...access));
    } catch (error) {
      // Over Bluetooth, a failed command cannot take effect later.
      state.removeCommand(command);
      return operation.end(this.toFailedView(error));
    }
    operation.end(state.confirmCommand(command));
    // The cloud has no part in a Bluetooth operation, so it is told afterwards. Both callbacks do
    // nothing: the lock has already obeyed, and a failed report must not change what the user
    // sees.
    const action = `${locked ? 'locked' : 'unlocked'} using bluetooth`;
    const ignore = () => undefined;
    this.ds.postTongGatewayApi(
      { ...this.createBody(TT_API_INTENTS.GATEWAY_BLE), action },
      ignore,
      ignore,
    );
  }

  /** Reads the last operation from the lock's log. */
  async readLockState() {
    const access = await this.findAccess();
    if (!access) return;
    const operation = this.state.start('command');
    // Started before the reading, so that the view can take into account whether the phone slept
    // in the meantime.
    const sleep = detectSleep();
    try {
      const reading = withTimeout(this.ble.tongTongLockOperations(...access));
      const logs = await this.checkAccess(reading);
      operation.end(this.state.toReportedView(isLastLocked(logs), sleep.hasSlept()));
    } catch (error) {
      // The empty list replaces any notes from toFailedView: reading the log gives the lock no
      // command that it may have obeyed.
      operation.end({ ...this.toFailedView(error), notes: [] });
    } finally {
      sleep.stop();
    }
  }

  /** Looks up the access data for Bluetooth. Undefined after a failure, which is then shown. */
  private async findAccess(command?: string): Promise<LockAccessArgs | undefined> {
    const { ble, finder, state } = this;
    const bluetoothCheck = state.start('connecting');
    const bluetoothError = await ble.checkBluetoothAvailability(command).then(
      () => undefined,
      (error: unknown) => (error === enabledTooLateError ? 'ET001' : 'ETTO102'),
    );
    // Another operation may have taken over during the wait. This one then stops without showing
    // anything.
    if (!bluetoothCheck.isCurrent()) return undefined;
    // A second operation starts here, so the time limit below does not include the time the
    // Bluetooth check took.
    const search = state.start('connecting');
    const end = (code: LockErrorCode) =>
      search.end({ phase: 'failed', failure: state.failure(code) });
    if (bluetoothError) return void end(bluetoothError);
    const fail = (reason: LockAccessProblem) => end(accessErrorCodes[reason]);
    // After this long, users no longer expect the door to open.
    search.after(timeoutMs, () => fail('internet'));
    const findOptions = { quiet: false, needsBluetooth: false };
    const access = await finder.find(this.lock.record().wd_id, findOptions);
    // The access data is handed out only when earlier work with the lock has ended. The battery's
    // whenRead takes at most 10 seconds, and the 30-second limit set above runs on during this
    // wait.
    await Promise.all([this.battery.whenRead, this.whenFree]);
    if (!search.isCurrent()) return undefined;
    if (typeof access !== 'string') return [access.lockData, access.lockMac];
    fail(access);
    return undefined;
  }

  /**
   * Appends the error's message to the code: ETTO103 with the message "busy" becomes "ETTO103 -
   * busy". The note that the lock may have obeyed is left out if the lock itself refused.
   */
  private toFailedView(error: unknown): FailedView {
    if (isAccessLost(error)) return { phase: 'failed', failure: this.state.failure('ETTO106') };
    const { message } = error as Error;
    const { code, ...texts } = this.state.failure('ETTO103');
    const failure = { ...texts, code: message ? `${code} - ${message}` : code };
    return { phase: 'failed', failure, ...(!isLockRefusal(error) && mayHaveObeyedNote) };
  }

  /**
   * The cloud gets the record's _id, whereas the Bluetooth lookup uses wd_id. The two must not be
   * swapped.
   */
  private createBody = (intent: number) => ({
    intent,
    home_id: this.lock.homeId,
    UDid: this.lock.record()._id,
  });

  private toGatewayFailedView(locked: boolean, error?: HttpErrorObject): FailedView {
    const bluetoothRetry = this.hasBluetooth ? { locked } : undefined;
    if (!hasResponse(error)) return { ...this.state.unansweredView(), bluetoothRetry };
    // Object() turns a missing error body into an empty object. The code is then undefined,
    // Number() gives NaN and the comparison is false. A code that arrives as the text "-4043"
    // matches too.
    const { code } = Object(error?.error) as { code?: unknown };
    const isRemoteUnlockOff = Number(code) === REMOTE_UNLOCK_ERROR;
    const failure = this.state.failure(isRemoteUnlockOff ? 'ETGO102' : 'ETGO101');
    if (locked) failure.code = 'ETGO101';
    // Example: unlocking fails with another code and without a refusal by the cloud. The notes are
    // then the hint about remote unlocking, followed by those saying that the lock may have
    // obeyed. Without Bluetooth, NoPlugin.locks comes last.
    const notes = [
      ...(locked || isRemoteUnlockOff ? [] : ['LockLockPage.noteRemoteUnlock']),
      ...(isRefusedByCloud(error) ? [] : mayHaveObeyedNote.notes),
    ];
    return this.hasBluetooth
      ? { phase: 'failed', failure, bluetoothRetry, offersRemoteUnlock: !locked, notes }
      : { phase: 'failed', failure, notes: [...notes, 'NoPlugin.locks'] };
  }
}
