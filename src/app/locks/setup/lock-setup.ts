import { computed, DestroyRef, inject, signal } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { leftPlatformReset } from '../../core/devices/left-platform';
import { EventsService } from '../../core/events.service';
import { macIDToDeviceId } from '../../core/utils/devices';
import { persistentList } from '../../core/records/persistent-list';
import { PersistentListKey } from '../../core/storage/unfinished-work';
import { BLEService } from '../../core/locks/ble.service';
import { HttpErrorObject } from '../../core/model/http-error';
import { LockErrorRecord } from '../../core/model/lock';
import { timedAttempts } from '../../core/pages/timed-attempt';
import { Request } from '../../core/requests';
import { Geolocation } from '../../platform/geolocation/geolocation';
import { Phone } from '../../platform/phone/phone';
import { SetupStep } from '../../ui/setup/setup-step';
import { cloudErrorMessage, isRefusedByCloud } from '../frame/lock-action-state';

const scanDurationMs = 10_000;

export type SetupPhase =
  | 'bluetooth'
  | 'instructions'
  | 'scanning'
  | 'nothing'
  | 'network'
  | 'name'
  | 'configuring'
  | 'done'
  | 'failed';

/** A lock or gateway in setup mode. */
export interface NearbyDevice {
  name: string;
  /** MAC address with colons. */
  address: string;
}

/** Headings and messages by error code, as translation keys. */
const errorTexts = {
  ETT200: ['BLEService.enableBluetooth', 'BLEService.goToSettingsEnableBluetooth'],
  ETLS200: ['BLEService.scanLocks', 'BLEService.scanLockssmsg'],
  ETLI200: ['BLEService.initLock', 'BLEService.initLockMsg'],
  ETGS200: ['BLEService.scanGateways', 'BLEService.scanGatewaysmsg'],
  ETGC200: ['BLEService.connectGateway', 'BLEService.connectGatewayMsg'],
  ETGI200: ['BLEService.initGateway', 'BLEService.initGatewayMsg'],
  ETGU200: ['BLEService.uploadGateway', 'BLEService.pleaseTryAgain'],
} as const;
type SetupErrorCode = keyof typeof errorTexts;

/** Target of "Back"; "out" closes the page. */
type BackTarget = SetupPhase | 'out';
interface FailureOptions {
  /** Without it there is no "Back". */
  back?: BackTarget;
  /** Repeats the failed step. */
  retry?: () => unknown;
  /** Replaces the message of the error code. */
  message?: string;
  /** What leaving means now. */
  lossText?: string;
}

interface SetupOptions<Found> {
  /** Phase before the scan, and the targets of "Back" by phase. */
  firstPhase: 'instructions' | 'scanning';
  backTargets: Partial<Record<SetupPhase, BackTarget | ((selected: Found) => BackTarget)>>;
  scan: (onFound: (device: Found) => void) => Promise<void>;
  stopScan: () => Promise<void>;
  scanErrorCode: SetupErrorCode;
  /** Storage key for devices that are initialized but not yet registered. */
  storageKey: PersistentListKey;
}

/** Registers an initialized device in the cloud. */
interface Registration<Answer> {
  errorCode: SetupErrorCode;
  send: Request<Answer>;
  /** Called after a lost response. Resolves to its content if the home has the device by now. */
  findRegistered?: () => Promise<Answer | false | undefined>;
  onDone: (answer: Answer) => unknown;
  /** What leaving means before the registration. */
  lossText: string;
}

/**
 * Setup of third-party locks and gateways: scan, select, name and register. Displayed by
 * `LockSetupFrame`.
 */
export class LockSetup<Found extends NearbyDevice> {
  readonly step = new SetupStep();
  readonly phase = signal<SetupPhase>('bluetooth');
  readonly foundDevices = signal<Found[]>([]);
  readonly selected = signal<Found | undefined>(undefined);
  readonly alias = signal('');
  readonly failure = signal<(LockErrorRecord & FailureOptions) | undefined>(undefined);
  readonly backTarget = computed(() => {
    const phase = this.phase();
    const target = phase === 'failed' ? this.failure()?.back : this.options.backTargets[phase];
    return typeof target === 'function' ? target(this.selected()!) : target;
  });
  private readonly ble = inject(BLEService);
  private readonly events = inject(EventsService);
  private readonly geolocation = inject(Geolocation);
  private readonly phone = inject(Phone);
  private readonly resetLeftPlatform = leftPlatformReset();
  private readonly say = inject(Say);
  private readonly destroyRef = inject(DestroyRef);
  /** Each attempt ends the previous one. */
  readonly startAttempt = timedAttempts();
  private readonly stored: ReturnType<typeof persistentList<Found & { home: string }>>;
  /** Devices whose registration was interrupted, offered after the scan. */
  private unregistered: Found[] = [];

  constructor(private readonly options: SetupOptions<Found>) {
    this.stored = persistentList(options.storageKey, ({ address }) => address);
    void this.stored.all().then((all) => {
      this.unregistered = all.filter(({ home }) => home === this.step.homeId);
    });
    this.destroyRef.onDestroy(() => {
      // A device that is being configured would lose its connection.
      if (this.phase() !== 'configuring') void this.logFailure(this.ble.tongTongStopBT());
    });
    this.start();
  }

  /** Prepares the phone for scanning. */
  readonly start = () => {
    const attempt = this.startAttempt();
    this.phase.set('bluetooth');
    this.prepare().then(
      attempt.ifCurrent(() =>
        this.options.firstPhase === 'scanning' ? this.scan() : this.phase.set('instructions'),
      ),
      attempt.ifCurrent((error: unknown) => this.fail('ETT200', { back: 'out' }, error)),
    );
  };

  private async prepare() {
    await this.ble.checkBluetoothAvailability();
    // Android requires the location permission for Bluetooth scans.
    const isAllowed = this.phone.kind !== 'android' || (await this.geolocation.hasPermission());
    if (!isAllowed) await this.geolocation.requestPermission();
    await this.ble.tongTongPrepareBT();
  }

  /** Scans for a limited time. Devices found by then stay selectable. */
  scan() {
    const attempt = this.startAttempt();
    this.phase.set('scanning');
    this.foundDevices.set([]);
    const add = (device: Found) => {
      if (!this.foundDevices().some(({ address }) => address === device.address))
        this.foundDevices.update((devices) => [...devices, device]);
    };
    attempt.after(scanDurationMs, () => {
      void this.stopScan();
      this.unregistered.forEach(add);
      if (!this.foundDevices().length) this.phase.set('nothing');
    });
    const { firstPhase, scan, scanErrorCode } = this.options;
    scan(attempt.ifCurrent(add)).catch(
      attempt.ifCurrent((error: unknown) =>
        this.fail(scanErrorCode, { back: firstPhase === 'scanning' ? 'out' : firstPhase }, error),
      ),
    );
  }

  /** Resolves when the phone is free for other commands. */
  stopScan(): Promise<unknown> {
    this.startAttempt();
    return this.logFailure(this.options.stopScan());
  }

  /** Changes the phase. Returns false after a double tap, when it has already changed. */
  moveOn(from: SetupPhase, to: SetupPhase): boolean {
    if (this.phase() !== from) return false;
    this.phase.set(to);
    return true;
  }

  readonly goBack = () => {
    const target = this.backTarget();
    if (this.phase() === 'scanning') void this.stopScan();
    if (target === 'out') void this.step.back(0);
    else if (target) this.phase.set(target);
  };

  /** Closes the setup; asks for confirmation unless it is done. */
  readonly leave = () => {
    if (this.phase() === 'done') return this.step.closeAll('REFRESH');
    const isConfiguring = this.phase() === 'configuring';
    const text = isConfiguring ? 'LockSetup.continues' : this.failure()?.lossText;
    return this.step.confirmExit(undefined, text, async () => {
      await this.step.closeAll();
      // It may have failed before the page had closed.
      if (isConfiguring && this.phase() === 'failed') this.reportFailure();
    });
  };

  /**
   * Registers an initialized device. It is stored until the cloud has accepted it, so that this can be
   * repeated later, even after a restart: a lock's access data exist nowhere else.
   */
  async register<Answer>(device: Found, registration: Registration<Answer>) {
    const { errorCode, send, findRegistered, onDone, lossText } = registration;
    await this.stored.put({ ...device, home: this.step.homeId });
    const onSuccess = (answer: Answer) => {
      void this.stored.remove(device.address);
      this.onRegistered();
      onDone(answer);
    };
    const onError = async (failure?: HttpErrorObject) => {
      // The user has signed out.
      if (failure?.aborted) return;
      // Only the response may have been lost.
      const answer = !isRefusedByCloud(failure) && (await findRegistered?.());
      if (answer) return onSuccess(answer);
      this.fail(errorCode, {
        retry: () => this.moveOn('failed', 'configuring') && this.register(device, registration),
        message: cloudErrorMessage(failure) || 'LockFrame.internet',
        lossText,
      });
    };
    send(onSuccess, (failure) => void onError(failure));
  }

  /** The home has a new device, whatever is still to be done. */
  private onRegistered() {
    const { address = '' } = this.selected() ?? {};
    this.resetLeftPlatform(macIDToDeviceId(address));
    this.events.publish('REFRESH_DEVICES', { added: 1 });
    if (this.destroyRef.destroyed) this.say.toast('LockSetup.done');
  }

  fail(code: SetupErrorCode, options: FailureOptions, error?: unknown) {
    if (error) console.info('The setup failed', error);
    const [head, defaultMessage] = errorTexts[code];
    const message = options.message || defaultMessage;
    const { translate } = this.say;
    this.failure.set({ ...options, code, head: translate(head), message: translate(message) });
    this.phase.set('failed');
    // Users who have left the page must be told, too.
    if (this.destroyRef.destroyed) this.reportFailure();
  }

  private reportFailure() {
    const { head, message, lossText } = this.failure()!;
    this.say.alert(head, lossText ?? message);
  }

  private logFailure = (work: Promise<unknown>) =>
    work.catch((error: unknown) => console.info('The scan was not stopped', error));
}
