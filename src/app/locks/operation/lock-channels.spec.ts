import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { AlertService } from '../../core/dialogs/alert.service';
import { EventsService } from '../../core/events.service';
import { HomeRecords } from '../../core/homes/home-records';
import { BLEService } from '../../core/locks/ble.service';
import { LockFinder } from '../../core/locks/lock-finder';
import { HttpErrorObject } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { BluetoothLockChannel } from './bluetooth-lock-channel';
import { DongleLockChannel } from './dongle-lock-channel';
import { LockOperationState } from './lock-operation-state';
import { PendingCredentials } from '../credentials/pending-credentials';
import { ShownLock } from '../frame/shown-lock';
import { PendingLockCommands } from './pending-lock-commands';
import { ThirdPartyLockBattery } from './third-party-lock-battery';
import { ThirdPartyLockChannel } from './third-party-lock-channel';

const mac_id = 'A4:CF:12:00:00:12';
const notes = ['LockLockPage.actionMightBeHappened'];

describe('the roads to a lock', () => {
  /** Resolves when it is on. */
  let bluetooth: Promise<void>;
  /** What is asked of the lock and has no answer yet, by the name of the question. */
  let pending: Record<string, PromiseWithResolvers<unknown>>;
  let cloud: { ok: (answer?: unknown) => void; err: (failure?: HttpErrorObject) => void };
  let isNearby: boolean;
  /** When the phone began to hear all that is said, by `performance.now()`. */
  let reconnectedMs: number;
  /** Whether the phone holds the lock, which serves nobody else then. */
  let isHeld: boolean;
  /** What the home holds beside the lock. */
  let others: object[];

  const asks = (name: string) => () =>
    (pending[name] = Promise.withResolvers<unknown>()).promise as never;
  const send = (_body: object, ok: (typeof cloud)['ok'], err: (typeof cloud)['err']) =>
    void (cloud = { ok, err });
  const settled = () => vi.advanceTimersByTimeAsync(0);
  const view = () => TestBed.inject(LockOperationState).view();
  const failed = (code: string) => ({ at: 'failed', failure: { code } });

  beforeEach(() => {
    vi.useFakeTimers();
    pending = {};
    reconnectedMs = 0;
    others = [{ _id: 'shed', paired_ud: { _id: 'other', wd_id: 'd1' } }, { _id: 'lamp' }];
    bluetooth = Promise.resolve();
    const ble = {
      failure: (code: string) => ({ head: code, message: code, code }),
      checkBluetoothAvailability: async () => undefined,
      requireBluetooth: () => bluetooth,
      establishConnection() {
        isHeld = true;
        return asks('connection')();
      },
      release: async () => void (isHeld = false),
      establishSession: asks('session'),
      establishSession2: asks('session'),
      exchangeKeys: asks('key'),
      operateLock: asks('command'),
      sendConfig: asks('command'),
      tongTongOperateLock: asks('sdk'),
      tongTongLockOperations: asks('log'),
    };
    const ask: AlertService['showConfirm'] = async (_head, _text, _no, _yes, onCancel, onOk) =>
      void (isNearby ? onOk() : onCancel());
    const record = {
      _id: 'lock',
      wd_id: 'a4cf12000012',
      device_name: 'Front Door',
      device_info: undefined,
      paired_ud: { _id: 'dongle', wd_id: 'd0' },
    };
    TestBed.configureTestingModule({
      providers: [
        BluetoothLockChannel,
        DongleLockChannel,
        LockOperationState,
        ThirdPartyLockChannel,
        { provide: ThirdPartyLockBattery, useValue: {} },
        { provide: AlertService, useValue: { showConfirm: ask } },
        { provide: BLEService, useValue: ble },
        {
          provide: DataService,
          useValue: { postOperateLockWithDongle: send, postTongGatewayApi: send },
        },
        {
          provide: DeviceMqttService,
          useValue: {
            get connectedSinceMs() {
              return reconnectedMs;
            },
            whatsMyStatus: () => false,
            getEventConstants: () => ({ LOCK_OPERATION: 'LOCK_OP' }),
          },
        },
        {
          provide: HomeRecords,
          useFactory: () => ({
            devices: { value: () => ({}) },
            index: () => ({ devices: new Map([record, ...others].map((one, at) => [at, one])) }),
          }),
        },
        { provide: LockFinder, useValue: { find: asks('access') } },
        {
          provide: ShownLock,
          useValue: { address: mac_id, home: 'h', record: signal(record), hasGateway: () => true },
        },
        { provide: PendingCredentials, useValue: {} },
      ],
    });
  });
  afterEach(() => vi.useRealTimers());

  describe('Bluetooth', () => {
    const answers = ['connection', 'session', 'key', 'command'];
    /** Lets the lock answer the first so many questions. */
    async function answerAll(names: string[]) {
      await settled();
      for (const name of names) {
        pending[name]!.resolve(name === 'connection' ? { mac_id } : { bt: 150 });
        await settled();
      }
    }

    it.each([
      ['ET001', 10_000, 0, false],
      ['ET002', 20_000, 1, false],
      ['ET003', 30_000, 2, false],
      ['ET004', 40_000, 3, true],
    ])('ends with %s after %i ms, and hears late answers no more', async (code, ms, n, unsure) => {
      const { promise, resolve } = Promise.withResolvers<void>();
      bluetooth = promise;
      void TestBed.inject(BluetoothLockChannel).configure('{}');
      // Whoever is asked to switch Bluetooth on has time.
      await vi.advanceTimersByTimeAsync(60_000);
      resolve();
      await answerAll(answers.slice(0, n));
      vi.advanceTimersByTime(ms - 1);
      expect(view().phase).not.toBe('failed');
      expect(isHeld).toBe(true);
      vi.advanceTimersByTime(1);
      expect(view()).toMatchObject(failed(code));
      expect('notes' in view()).toBe(unsure);
      expect(isHeld).toBe(false);
      await answerAll([answers[n]!]);
      expect(view()).toMatchObject(failed(code));
      expect(Object.keys(pending)).toEqual(answers.slice(0, n + 1));
    });

    it('shows what it did, although the user had gone back to the lock', async () => {
      void TestBed.inject(BluetoothLockChannel).operate(true);
      TestBed.inject(LockOperationState).goBack();
      await answerAll(['connection', 'session', 'command']);
      expect(view()).toEqual({ at: 'operated', locked: true, battery: 100 });
      expect(isHeld).toBe(false);
    });

    it('lets go of the lock when its screen closes, or the dongle is to operate it', async () => {
      const road = TestBed.inject(BluetoothLockChannel);
      void road.operate(true);
      await answerAll(['connection']);
      TestBed.inject(DongleLockChannel).operate(true);
      expect(isHeld).toBe(false);
      void road.operate(true);
      await answerAll(['connection']);
      expect(isHeld).toBe(true);
      TestBed.resetTestingModule();
      expect(isHeld).toBe(false);
    });

    it('fails when the link breaks, and says when the lock may have obeyed', async () => {
      const drop = () => TestBed.inject(EventsService).publish('_ble_disconnection', { mac_id });
      const road = TestBed.inject(BluetoothLockChannel);
      void road.operate(false);
      drop();
      expect(view().phase).toBe('connecting');
      await answerAll(['connection']);
      drop();
      expect(view()).toEqual({ at: 'failed', failure: expect.objectContaining({ code: 'E303' }) });
      void road.operate(false);
      await answerAll(['connection', 'session']);
      drop();
      expect(view()).toMatchObject({ ...failed('E303'), notes });
    });

    it('leaves a failure of the cloud to those who have told it, and explains an ended session', async () => {
      const road = TestBed.inject(BluetoothLockChannel);
      void road.operate(false);
      await answerAll(['connection']);
      pending.session!.reject({ head: '', message: '', code: '', api_failed: true });
      await settled();
      expect(view()).toEqual({ at: 'ready' });
      void road.operate(false);
      await answerAll(['connection']);
      pending.session!.resolve(undefined);
      await settled();
      expect(view()).toMatchObject(failed('EA001'));
    });
  });

  describe('a dongle', () => {
    const say = (val: string, status = 1) =>
      TestBed.inject(EventsService).publish('_mqt', {
        device_id: 'd0',
        status,
        ev: { name: 'LOCK_OP', val },
      });

    it.each([
      ['0;101', 'ED101', false],
      ['0;103', 'ED103', true],
      ['0;108', 'ED200', false],
      ['0', 'ED200', false],
    ])('fails by %s with %s', (val, code, unsure) => {
      TestBed.inject(DongleLockChannel).operate(true);
      cloud.ok();
      say(val);
      expect(view()).toMatchObject(failed(code));
      expect('notes' in view()).toBe(unsure);
    });

    const order = (locked: boolean) => {
      TestBed.inject(DongleLockChannel).operate(locked);
      cloud.ok();
    };
    const somehow = { at: 'operated', locked: undefined };
    const inDoubt = { ...somehow, notes: ['LockLockPage.mayFollow'] };

    it('may be quicker than the cloud', () => {
      TestBed.inject(DongleLockChannel).operate(true);
      say('1');
      // As far as anybody knows, another phone has told it.
      expect(view()).toEqual(somehow);
      cloud.ok();
      expect(view()).toEqual({ at: 'operated', locked: true });
      say('1');
      expect(view()).toEqual(somehow);
    });

    it('tells the outcome of an order only within its time', () => {
      TestBed.inject(DongleLockChannel).operate(false);
      vi.advanceTimersByTime(15_000);
      cloud.ok();
      vi.advanceTimersByTime(19_999);
      expect(view().phase).toBe('command');
      vi.advanceTimersByTime(1);
      expect(view()).toMatchObject({ ...failed('ETD001'), notes });
      say('1');
      expect(view()).toEqual(somehow);
    });

    it.each([
      ['was not answered', () => cloud.err({ status: 0 }), inDoubt],
      ['broke the cloud', () => cloud.err({ status: 500 }), inDoubt],
      ['was refused', () => cloud.err({ status: 400 }), { at: 'operated', locked: true }],
      ['had no outcome', () => (cloud.ok(), vi.advanceTimersByTime(20_000)), inDoubt],
    ])('is not believed to have locked after an "Unlock" that %s', (_, end, shown) => {
      TestBed.inject(DongleLockChannel).operate(false);
      end();
      order(true);
      say('1');
      expect(view()).toEqual(shown);
    });

    it.each([
      ['the cloud did not answer', () => cloud.err({ status: 0 })],
      ['the phone was cut off meanwhile', () => (cloud.ok(), (reconnectedMs = performance.now()))],
    ])('may speak of another phone when %s', (_, end) => {
      TestBed.inject(DongleLockChannel).operate(true);
      vi.advanceTimersByTime(1000);
      end();
      say('1');
      expect(view()).toEqual(somehow);
    });

    it('that serves several locks says nothing of this one', () => {
      others = [{ _id: 'shed', paired_ud: { _id: 'dongle', wd_id: 'd0' } }];
      TestBed.inject(DongleLockChannel);
      say('1');
      say('0;101');
      expect(view()).toEqual({ at: 'ready' });
      order(true);
      say('1');
      expect(view()).toEqual({ ...somehow, isAnyLock: true });
      order(true);
      say('0;101');
      expect(view()).toMatchObject({ ...failed('ED101'), notes });
    });

    it('has the last word for a minute, or until the phone wakes up', () => {
      const events = TestBed.inject(EventsService);
      order(true);
      say('1');
      vi.advanceTimersByTime(59_999);
      expect(view()).toEqual({ at: 'operated', locked: true });
      vi.advanceTimersByTime(1);
      expect(view().phase).toBe('ready');
      order(true);
      events.publish('__resumed', {});
      expect(view().phase).toBe('command');
      say('1');
      events.publish('__resumed', {});
      expect(view().phase).toBe('ready');
    });

    it('is not broken by an old link, and says nothing of what Bluetooth does', async () => {
      const road = TestBed.inject(DongleLockChannel);
      void TestBed.inject(BluetoothLockChannel).operate(true);
      await settled();
      pending.connection!.resolve({ mac_id });
      await settled();
      say('1');
      expect(view().phase).toBe('key');
      road.operate(false);
      cloud.ok();
      TestBed.inject(EventsService).publish('_ble_disconnection', { mac_id });
      expect(view().phase).toBe('command');
    });

    it.each([
      [true, 'connecting', undefined],
      [false, 'ready', false],
    ])('that is away leaves the way to Bluetooth (nearby: %s)', async (near, at, isOnline) => {
      isNearby = near;
      const road = TestBed.inject(DongleLockChannel);
      road.operate(false);
      cloud.err({ status: 424 });
      await settled();
      expect(view().phase).toBe(at);
      expect(TestBed.inject(BluetoothLockChannel).isRunning()).toBe(near);
      expect(road.isOnline()).toBe(isOnline);
    });

    it('is used once it is heard, unless the user chooses otherwise', () => {
      const road = TestBed.inject(DongleLockChannel);
      const hear = (status: number) =>
        TestBed.inject(EventsService).publish('_mqt', { device_id: 'd0', status, data: {} });
      hear(3);
      expect([road.isOnline(), road.isSelected()]).toEqual([true, true]);
      road.isSelected.set(false);
      hear(1);
      expect(road.isSelected()).toBe(false);
      hear(2);
      hear(1);
      expect(road.isSelected()).toBe(true);
    });
  });

  const hint = 'LockLockPage.noteRemoteUnlock';
  it.each([
    ['refused', true, { status: 424, error: {} }, 'ETGO101', []],
    ['refused', false, { status: 424, error: {} }, 'ETGO101', [hint]],
    ['not enabled', true, { status: 400, error: { code: -4043 } }, 'ETGO101', []],
    ['not enabled', false, { status: 400, error: { code: '-4043' } }, 'ETGO102', []],
    ['lost', true, { status: 0, error: {} }, 'ETGO101', notes],
    ['too slow for the cloud', false, { status: 504, error: {} }, 'ETGO101', [hint, ...notes]],
  ])('offers Bluetooth when a gateway was %s (locking: %s)', (_, locked, failure, code, told) => {
    TestBed.inject(ThirdPartyLockChannel).operateViaGateway(locked);
    cloud.err(failure);
    const offers = { nearby: { locked }, offersSettings: !locked };
    expect(view()).toMatchObject({ ...failed(code), ...offers, notes: told });
  });

  describe('after an "Unlock" that hung at the gateway', () => {
    const doubt = { locked: undefined, notes: ['LockLockPage.mayFollow'] };
    beforeEach(() => {
      const road = TestBed.inject(ThirdPartyLockChannel);
      road.operateViaGateway(false);
      cloud.err({ status: 0 });
      road.operateViaGateway(true);
      cloud.ok();
    });

    it('nobody knows whether the door is locked, until the lock is asked', async () => {
      expect(view()).toMatchObject(doubt);
      void TestBed.inject(ThirdPartyLockChannel).readLockState();
      await settled();
      pending.access!.resolve({ lockData: 'd', lockMac: 'm' });
      await settled();
      pending.log!.resolve('[{"recordType":28,"operateDate":2},{"recordType":26,"operateDate":1}]');
      await settled();
      expect(view()).toEqual({ at: 'operated', locked: false });
    });

    it('the doubt outlives the screen, but not for ever', () => {
      const orders = TestBed.inject(PendingLockCommands);
      expect(orders.mayStillChange('lock', true)).toBe(true);
      expect(orders.mayStillChange('lock', false)).toBe(false);
      vi.advanceTimersByTime(3 * 60_000);
      expect(orders.mayStillChange('lock', true)).toBe(false);
    });
  });

  it('doubts what it did last when two orders overlapped', () => {
    const road = TestBed.inject(ThirdPartyLockChannel);
    road.operateViaGateway(false);
    const unlock = cloud;
    road.operateViaGateway(true);
    unlock.ok();
    cloud.ok();
    expect(view()).toMatchObject({ at: 'operated', locked: undefined });
  });

  it('tells a lock nothing more when the cloud took too long to say how it is reached', async () => {
    void TestBed.inject(ThirdPartyLockChannel).operateViaBluetooth(false);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(view()).toMatchObject(failed('ETTO101'));
    pending.access!.resolve({ lockData: 'd', lockMac: 'm' });
    await settled();
    expect(pending.sdk).toBeUndefined();
    expect(view()).toMatchObject(failed('ETTO101'));
  });

  it('does not wait for ever for the lock to obey the phone, but shows it when it does', async () => {
    void TestBed.inject(ThirdPartyLockChannel).operateViaBluetooth(true);
    await settled();
    pending.access!.resolve({ lockData: 'd', lockMac: 'm' });
    await settled();
    vi.advanceTimersByTime(30_000);
    expect(view()).toMatchObject({ ...failed('ET004'), notes });
    pending.sdk!.resolve(undefined);
    await settled();
    expect(view()).toEqual({ at: 'operated', locked: true });
  });

  it("names the lock's own word when it refuses the phone, and doubts when there is none", async () => {
    const road = TestBed.inject(ThirdPartyLockChannel);
    for (const [word, code, unsure] of [
      ['0x1', 'ETTO103 - 0x1', false],
      ['', 'ETTO103', true],
    ] as const) {
      void road.operateViaBluetooth(false);
      await settled();
      pending.access!.resolve({ lockData: 'd', lockMac: 'm' });
      await settled();
      pending.sdk!.reject(new Error(word));
      await settled();
      expect(view()).toMatchObject(failed(code));
      expect('notes' in view()).toBe(unsure);
    }
  });
});
