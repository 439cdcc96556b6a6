import { computed, DestroyRef, inject, signal } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { leftPlatformKey } from '../../core/devices/left-platform';
import { EventsService } from '../../core/events.service';
import { macIDToDeviceId } from '../../core/utils/devices';
import { persistentList } from '../../core/homes/persistent-list';
import { BLEService } from '../../core/locks/ble.service';
import { HttpErrorObject } from '../../core/model/http-error';
import { LockErrorRecord } from '../../core/model/lock';
import { timedAttempts } from '../../core/pages/timed-attempt';
import { Request } from '../../core/requests';
import { CacheStoreService } from '../../core/storage/cache-store.service';
import { Geolocation } from '../../platform/geolocation/geolocation';
import { Phone } from '../../platform/phone/phone';
import { SetupStep } from '../../ui/setup/setup-step';
import { isRefusedByCloud } from '../frame/lock-action-state';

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

/** A lock or gateway that waits to be set up. */
export interface NearbyDevice {
  name: string;
  /** Its hardware address, with colons. */
  address: string;
}

/** What the user reads for each code: keys of the dictionary. */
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

/** Where "Back" leads; "out" closes the page. */
type BackTarget = SetupPhase | 'out';
interface FailureOptions {
  /** Without one there is no way back. */
  back?: BackTarget;
  /** Tries again what has failed. */
  retry?: () => unknown;
  /** What the user loses by leaving, and what follows when he does. */
  lossText?: string;
  onLeave?: () => unknown;
}

interface SetupOptions<Found> {
  /** What there is to do before the scan, and where "Back" leads from each moment. */
  firstPhase: 'instructions' | 'scanning';
  backTargets: Partial<Record<SetupPhase, BackTarget | ((picked: Found) => BackTarget)>>;
  scan: (found: (one: Found) => void) => Promise<void>;
  stopScan: () => Promise<void>;
  scanErrorCode: SetupErrorCode;
  /** The key under which the phone keeps those that have been set up, until the cloud has heard of them. */
  storageKey: string;
}

/** How the cloud is told of a device that has been set up. */
interface Registration<Answer> {
  errorCode: SetupErrorCode;
  send: Request<Answer>;
  onDone: (answer: Answer) => unknown;
  /** What the user reads when he leaves before the cloud has heard it; whether it is given up with that. */
  lossText: string;
  isDroppedOnLeave?: boolean;
}

/**
 * How a lock or a gateway of the outside platform gets into the home, as far as both do the same: the
 * phone looks for it, the user picks one and names it, and it is registered. A page makes its own and
 * shows it in `locks-setup-frame`.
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
  private readonly cache = inject(CacheStoreService);
  private readonly events = inject(EventsService);
  private readonly geolocation = inject(Geolocation);
  private readonly phone = inject(Phone);
  private readonly say = inject(Say);
  private readonly destroyRef = inject(DestroyRef);
  /** What the phone does before a device is set up ends with the next thing that it does. */
  readonly startAttempt = timedAttempts();
  private readonly stored: ReturnType<typeof persistentList<Found & { home: string }>>;
  /** Those whose registration was cut off: unless they are found as new, they are offered after the scan. */
  private unregistered: Found[] = [];

  constructor(private readonly options: SetupOptions<Found>) {
    this.stored = persistentList(options.storageKey, ({ address }) => address);
    void this.stored.all().then((all) => {
      this.unregistered = all.filter(({ home }) => home === this.step.homeId);
    });
    this.destroyRef.onDestroy(() => {
      // A device that is being set up goes on, and would be cut off.
      if (this.phase() !== 'configuring') void this.logFailure(this.ble.tongTongStopBT());
    });
    this.start();
  }

  /** Sees to it that the phone can look around. */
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
    // An Android phone tells what is near only to who may know the place.
    const isAllowed = this.phone.kind !== 'android' || (await this.geolocation.hasPermission());
    if (!isAllowed) await this.geolocation.requestPermission();
    await this.ble.tongTongPrepareBT();
  }

  /** Looks around for a while. What was found by then can be picked without haste. */
  scan() {
    const attempt = this.startAttempt();
    this.phase.set('scanning');
    this.foundDevices.set([]);
    const add = (one: Found) => {
      if (!this.foundDevices().some(({ address }) => address === one.address))
        this.foundDevices.update((all) => [...all, one]);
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

  /** Nothing more is found. Resolves when the phone is free for something else. */
  stopScan(): Promise<unknown> {
    this.startAttempt();
    return this.logFailure(this.options.stopScan());
  }

  /** Goes on from one moment to the next: false for the second tap of two, which finds it there already. */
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

  /** Closes the whole setup; before the end only when the user agrees. */
  readonly leave = () => {
    if (this.phase() === 'done') return this.step.closeAll('REFRESH');
    return this.step.confirmExit(undefined, this.failure()?.lossText, () => {
      this.failure()?.onLeave?.();
      return this.step.closeAll();
    });
  };

  /**
   * Brings a device that has been set up into the home. What the cloud does not hear can be sent again,
   * also after the application was closed.
   */
  async register<Answer>(device: Found, registration: Registration<Answer>) {
    const { errorCode, send, onDone, lossText, isDroppedOnLeave } = registration;
    const removeStored = () => void this.stored.remove(device.address);
    await this.stored.put({ ...device, home: this.step.homeId });
    const onSuccess = (answer: Answer) => {
      removeStored();
      this.onRegistered();
      onDone(answer);
    };
    const onError = (failure?: HttpErrorObject) => {
      if (isRefusedByCloud(failure)) removeStored();
      this.fail(errorCode, {
        retry: () => this.moveOn('failed', 'configuring') && this.register(device, registration),
        lossText,
        ...(isDroppedOnLeave && { onLeave: removeStored }),
      });
    };
    send(onSuccess, onError);
  }

  /** The home has something new from now on, whatever is still to be done. */
  private onRegistered() {
    const { address = '' } = this.selected() ?? {};
    // Should it leave its platform once more, it must do so again.
    this.cache
      .clearCache([leftPlatformKey(macIDToDeviceId(address))])
      .catch((error: unknown) =>
        console.error('It is still said to have left its platform', error),
      );
    this.events.publish('REFRESH_DEVICES', { added: 1 });
    if (this.destroyRef.destroyed) this.say.toast('LockSetup.done');
  }

  fail(code: SetupErrorCode, options: FailureOptions, error?: unknown) {
    if (error) console.info('The setup does not go on', error);
    const [head, message] = errorTexts[code];
    const { translate } = this.say;
    this.failure.set({ code, head: translate(head), message: translate(message), ...options });
    this.phase.set('failed');
    // Who has left meanwhile must know all the same.
    if (!this.destroyRef.destroyed || !options.lossText) return;
    this.say.alert(head, options.lossText);
    options.onLeave?.();
  }

  private logFailure = (work: Promise<unknown>) =>
    work.catch((error: unknown) => console.info('The phone did not end its scan', error));
}
