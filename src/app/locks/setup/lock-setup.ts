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
import { isRefusedByCloud } from '../frame/lock-moment';

const scanMs = 10_000;

export type SetupMoment =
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
export interface Nearby {
  name: string;
  /** Its hardware address, with colons. */
  address: string;
}

/** What the user reads for each code: keys of the dictionary. */
const faults = {
  ETT200: ['BLEService.enableBluetooth', 'BLEService.goToSettingsEnableBluetooth'],
  ETLS200: ['BLEService.scanLocks', 'BLEService.scanLockssmsg'],
  ETLI200: ['BLEService.initLock', 'BLEService.initLockMsg'],
  ETGS200: ['BLEService.scanGateways', 'BLEService.scanGatewaysmsg'],
  ETGC200: ['BLEService.connectGateway', 'BLEService.connectGatewayMsg'],
  ETGI200: ['BLEService.initGateway', 'BLEService.initGatewayMsg'],
  ETGU200: ['BLEService.uploadGateway', 'BLEService.pleaseTryAgain'],
} as const;
type FaultCode = keyof typeof faults;

/** Where "Back" leads; "out" closes the page. */
type Way = SetupMoment | 'out';
interface Aftermath {
  /** Without one there is no way back. */
  back?: Way;
  /** Tries again what has failed. */
  retry?: () => unknown;
  /** What the user loses by leaving, and what follows when he does. */
  loss?: string;
  left?: () => unknown;
}

interface Road<Found> {
  /** What there is to do before the scan, and where "Back" leads from each moment. */
  first: 'instructions' | 'scanning';
  back: Partial<Record<SetupMoment, Way | ((picked: Found) => Way)>>;
  scan: (found: (one: Found) => void) => Promise<void>;
  stop: () => Promise<void>;
  unscannable: FaultCode;
  /** The key under which the phone keeps those that have been set up, until the cloud has heard of them. */
  keptAs: string;
}

/** How the cloud is told of a device that has been set up. */
interface Registration<Answer> {
  fault: FaultCode;
  send: Request<Answer>;
  done: (answer: Answer) => unknown;
  /** What the user reads when he leaves before the cloud has heard it; whether it is given up with that. */
  loss: string;
  isLost?: boolean;
}

/**
 * How a lock or a gateway of the outside platform gets into the home, as far as both do the same: the
 * phone looks for it, the user picks one and names it, and it is registered. A page makes its own and
 * shows it in `locks-setup-frame`.
 */
export class LockSetup<Found extends Nearby> {
  readonly step = new SetupStep();
  readonly moment = signal<SetupMoment>('bluetooth');
  readonly found = signal<Found[]>([]);
  readonly picked = signal<Found | undefined>(undefined);
  readonly alias = signal('');
  readonly failure = signal<(LockErrorRecord & Aftermath) | undefined>(undefined);
  readonly back = computed(() => {
    const moment = this.moment();
    const way = moment === 'failed' ? this.failure()?.back : this.road.back[moment];
    return typeof way === 'function' ? way(this.picked()!) : way;
  });
  private readonly ble = inject(BLEService);
  private readonly cache = inject(CacheStoreService);
  private readonly events = inject(EventsService);
  private readonly geolocation = inject(Geolocation);
  private readonly phone = inject(Phone);
  private readonly say = inject(Say);
  private readonly page = inject(DestroyRef);
  /** What the phone does before a device is set up ends with the next thing that it does. */
  readonly start = timedAttempts();
  private readonly kept: ReturnType<typeof persistentList<Found & { home: string }>>;
  /** Those whose registration was cut off: unless they are found as new, they are offered after the scan. */
  private unfinished: Found[] = [];

  constructor(private readonly road: Road<Found>) {
    this.kept = persistentList(road.keptAs, ({ address }) => address);
    void this.kept.all().then((all) => {
      this.unfinished = all.filter(({ home }) => home === this.step.homeId);
    });
    this.page.onDestroy(() => {
      // A device that is being set up goes on, and would be cut off.
      if (this.moment() !== 'configuring') void this.quietly(this.ble.tongTongStopBT());
    });
    this.begin();
  }

  /** Sees to it that the phone can look around. */
  readonly begin = () => {
    const attempt = this.start();
    this.moment.set('bluetooth');
    this.prepare().then(
      attempt.ifCurrent(() =>
        this.road.first === 'scanning' ? this.scan() : this.moment.set('instructions'),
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
    const attempt = this.start();
    this.moment.set('scanning');
    this.found.set([]);
    const add = (one: Found) => {
      if (!this.found().some(({ address }) => address === one.address))
        this.found.update((all) => [...all, one]);
    };
    attempt.after(scanMs, () => {
      void this.stopScan();
      this.unfinished.forEach(add);
      if (!this.found().length) this.moment.set('nothing');
    });
    const { first, scan, unscannable } = this.road;
    scan(attempt.ifCurrent(add)).catch(
      attempt.ifCurrent((error: unknown) =>
        this.fail(unscannable, { back: first === 'scanning' ? 'out' : first }, error),
      ),
    );
  }

  /** Nothing more is found. Resolves when the phone is free for something else. */
  stopScan(): Promise<unknown> {
    this.start();
    return this.quietly(this.road.stop());
  }

  /** Goes on from one moment to the next: false for the second tap of two, which finds it there already. */
  go(from: SetupMoment, to: SetupMoment): boolean {
    if (this.moment() !== from) return false;
    this.moment.set(to);
    return true;
  }

  readonly goBack = () => {
    const way = this.back();
    if (this.moment() === 'scanning') void this.stopScan();
    if (way === 'out') void this.step.back(0);
    else if (way) this.moment.set(way);
  };

  /** Closes the whole setup; before the end only when the user agrees. */
  readonly leave = () => {
    if (this.moment() === 'done') return this.step.closeAll('REFRESH');
    return this.step.confirmExit(undefined, this.failure()?.loss, () => {
      this.failure()?.left?.();
      return this.step.closeAll();
    });
  };

  /**
   * Brings a device that has been set up into the home. What the cloud does not hear can be sent again,
   * also after the application was closed.
   */
  async register<Answer>(device: Found, registration: Registration<Answer>) {
    const { fault, send, done, loss, isLost } = registration;
    const forget = () => void this.kept.remove(device.address);
    await this.kept.put({ ...device, home: this.step.homeId });
    const registered = (answer: Answer) => {
      forget();
      this.added();
      done(answer);
    };
    const refused = (failure?: HttpErrorObject) => {
      if (isRefusedByCloud(failure)) forget();
      this.fail(fault, {
        retry: () => this.go('failed', 'configuring') && this.register(device, registration),
        loss,
        ...(isLost && { left: forget }),
      });
    };
    send(registered, refused);
  }

  /** The home has something new from now on, whatever is still to be done. */
  private added() {
    const { address = '' } = this.picked() ?? {};
    // Should it leave its platform once more, it must do so again.
    this.cache
      .clearCache([leftPlatformKey(macIDToDeviceId(address))])
      .catch((error: unknown) =>
        console.error('It is still said to have left its platform', error),
      );
    this.events.publish('REFRESH_DEVICES', { added: 1 });
    if (this.page.destroyed) this.say.toast('LockSetup.done');
  }

  fail(code: FaultCode, aftermath: Aftermath, error?: unknown) {
    if (error) console.info('The setup does not go on', error);
    const [head, message] = faults[code];
    const { translate } = this.say;
    this.failure.set({ code, head: translate(head), message: translate(message), ...aftermath });
    this.moment.set('failed');
    // Who has left meanwhile must know all the same.
    if (!this.page.destroyed || !aftermath.loss) return;
    this.say.alert(head, aftermath.loss);
    aftermath.left?.();
  }

  private quietly = (work: Promise<unknown>) =>
    work.catch((error: unknown) => console.info('The phone did not end its scan', error));
}
