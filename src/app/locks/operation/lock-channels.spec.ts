/*
 * Runs the Bluetooth, dongle and third-party lock channels together with the shared
 * LockOperationState, and checks the view that the user would see. Radio and cloud are replaced by
 * fakes that answer nothing by themselves: requests to the lock wait in pending, the callbacks of
 * a cloud request wait in cloud, and dongle reports are published as events. A case therefore
 * decides the order of answers, timeouts and lost connections. Time is faked as well, so code that
 * awaits something goes on only after settled() or an async advance of the timers.
 */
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

/**
 * The same address as wd_id of the record below, which lacks the colons and is in lower case.
 * Connection answers and disconnection events carry this form.
 */
const mac_id = 'A4:CF:12:00:00:12';
/**
 * Goes with a failure after which the lock may have obeyed all the same.
 */
const notes = ['LockLockPage.actionMightBeHappened'];

describe('lock channels', () => {
  /** Resolves when Bluetooth is on. */
  let bluetooth: Promise<void>;
  /** Unanswered requests to the lock, by name. */
  let pending: Record<string, PromiseWithResolvers<unknown>>;
  // Holds the callbacks of the latest cloud request; a second request overwrites them, so a case
  // with two open requests must keep the first pair itself.
  let cloud: { ok: (answer?: unknown) => void; err: (failure?: HttpErrorObject) => void };
  let isNearby: boolean;
  /** Since when the phone has been connected to the broker, by `performance.now()`. */
  let connectedSinceMs: number;
  /** Whether the phone is connected to the lock. */
  let isConnected: boolean;
  /** The home's other devices. */
  let others: object[];

  // Each call stores new resolvers under the name, so a repeated request replaces the earlier one
  // and a test answers the newest. The cast to never lets one helper fit every return type.
  const requestTo = (name: string) => () =>
    (pending[name] = Promise.withResolvers<unknown>()).promise as never;
  // Callbacks run synchronously when a test calls cloud.ok() or cloud.err(), so dongle and gateway
  // cases can check the view without settling first.
  const send = (_body: object, ok: (typeof cloud)['ok'], err: (typeof cloud)['err']) =>
    void (cloud = { ok, err });
  // Advancing by 0 ms lets resolved promises continue without moving the clock, so exact timeout
  // checks stay exact.
  const settled = () => vi.advanceTimersByTimeAsync(0);
  const view = () => TestBed.inject(LockOperationState).view();
  const failed = (code: string) => ({ phase: 'failed', failure: { code } });

  beforeEach(() => {
    vi.useFakeTimers();
    // Commands can stay pending beyond the testing module, as the restart case shows. An
    // unanswered "Unlock" left by one case would make the state unknown in the next.
    localStorage.clear();
    pending = {};
    // Zero means connected since before any command was sent, which the dongle channel requires
    // before it takes a success for its own command.
    connectedSinceMs = 0;
    // Neither device uses dongle d0, so the dongle counts as unshared. The lamp has no paired_ud
    // at all, which the check for sharing must tolerate.
    others = [{ _id: 'shed', paired_ud: { _id: 'other', wd_id: 'd1' } }, { _id: 'lamp' }];
    bluetooth = Promise.resolve();
    const ble = {
      failure: (code: string) => ({ head: code, message: code, code }),
      checkBluetoothAvailability: async () => undefined,
      requireBluetooth: () => bluetooth,
      // Connected from the moment of the attempt, not of the answer, so a timeout during the
      // connection request must release it too.
      establishConnection() {
        isConnected = true;
        return requestTo('connection')();
      },
      // The flag drops as soon as release is called, before its promise settles, so isConnected
      // can be checked right after the event.
      release: async () => void (isConnected = false),
      establishSession: requestTo('session'),
      establishSession2: requestTo('session'),
      exchangeKeys: requestTo('key'),
      operateLock: requestTo('command'),
      sendConfig: requestTo('command'),
      tongTongOperateLock: requestTo('sdk'),
      tongTongLockOperations: requestTo('log'),
      tongTongGetLockTime: requestTo('time'),
    };
    // The cancel callback comes before the OK callback in this signature; swapping them would
    // invert the user's answer.
    const ask: AlertService['showConfirm'] = async (_head, _text, _no, _yes, onCancel, onOk) =>
      void (isNearby ? onOk() : onCancel());
    const record = {
      _id: 'lock',
      wd_id: 'a4cf12000012',
      device_name: 'Front Door',
      device_info: undefined,
      paired_ud: { _id: 'dongle', wd_id: 'd0' },
    };
    // The channels and the operation state are listed because they belong to a screen, so
    // resetting the module destroys them as closing the screen does. PendingLockCommands and
    // EventsService provide themselves.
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
            // A getter, so that a reconnection set in the middle of a case is seen; a plain
            // property would stay at its first value.
            get connectedSinceMs() {
              return connectedSinceMs;
            },
            // With no known status the channel starts with isOnline undefined and isSelected
            // false, until a message arrives.
            whatsMyStatus: () => false,
            getEventConstants: () => ({ LOCK_OPERATION: 'LOCK_OP' }),
          },
        },
        {
          provide: HomeRecords,
          // The device list must look loaded: while its value is missing, the dongle channel
          // treats the dongle as shared and confirms nothing.
          useFactory: () => ({
            devices: { value: () => ({}) },
            // The lock itself is in the map, so the sharing check has to skip its own id. The
            // channel caches the result in a computed that nothing here invalidates, so a case
            // must replace others before the first report.
            index: () => ({ devices: new Map([record, ...others].map((one, at) => [at, one])) }),
          }),
        },
        { provide: LockFinder, useValue: { find: requestTo('access') } },
        {
          provide: ShownLock,
          useValue: {
            bluetoothAddress: mac_id,
            homeId: 'h',
            record: signal(record),
            name: () => 'Front Door',
            hasGateway: () => true,
          },
        },
        { provide: PendingCredentials, useValue: {} },
      ],
    });
  });
  afterEach(() => vi.useRealTimers());

  describe('Bluetooth', () => {
    // The order in which configure() makes its requests. Each depends on the one before, so the
    // first n can be answered and the next left hanging.
    const answers = ['connection', 'session', 'key', 'command'];
    /** Answers the named requests in order. */
    async function answerAll(names: string[]) {
      // The channel must have made its request before pending[name] is read; the settling after
      // each answer lets it make the next one.
      await settled();
      for (const name of names) {
        pending[name]!.resolve(name === 'connection' ? { mac_id } : { bt: 150 });
        await settled();
      }
    }

    // With n = 2, connection and session are answered and the key request hangs until ET003 at 30
    // s. The answers take no time, so the limit is the same counted from the start or from the
    // step. Only the last row has sent the command, hence the note.
    it.each([
      ['ET001', 10_000, 0, false],
      ['ET002', 20_000, 1, false],
      ['ET003', 30_000, 2, false],
      ['ET004', 40_000, 3, true],
    ])('fails with %s after %i ms, and ignores late responses', async (code, ms, n, hasNotes) => {
      // Bluetooth stays off for a minute, longer than any limit in the table; if that time
      // counted, every row would fail with ET001.
      const { promise, resolve } = Promise.withResolvers<void>();
      bluetooth = promise;
      void TestBed.inject(BluetoothLockChannel).configure('{}', 'Auto lock');
      // The time to enable Bluetooth does not count.
      await vi.advanceTimersByTimeAsync(60_000);
      resolve();
      await answerAll(answers.slice(0, n));
      vi.advanceTimersByTime(ms - 1);
      expect(view().phase).not.toBe('failed');
      expect(isConnected).toBe(true);
      vi.advanceTimersByTime(1);
      expect(view()).toMatchObject(failed(code));
      expect('notes' in view()).toBe(hasNotes);
      expect(isConnected).toBe(false);
      // The hanging request is answered after the timeout. It must neither change the view nor
      // trigger the next request, which the list of keys in pending proves.
      await answerAll([answers[n]!]);
      expect(view()).toMatchObject(failed(code));
      expect(Object.keys(pending)).toEqual(answers.slice(0, n + 1));
    });

    it('shows the result even if the user has gone back to the lock', async () => {
      void TestBed.inject(BluetoothLockChannel).operate(true);
      TestBed.inject(LockOperationState).goBack();
      await answerAll(['connection', 'session', 'command']);
      // The 150 in bt comes out as battery 100. An exact match also shows that no notes are added.
      expect(view()).toEqual({ phase: 'operated', locked: true, battery: 100 });
      expect(isConnected).toBe(false);
    });

    it('disconnects when the screen closes, or when the dongle takes over', async () => {
      const channel = TestBed.inject(BluetoothLockChannel);
      void channel.operate(true);
      await answerAll(['connection']);
      // The dongle channel disconnects Bluetooth before it calls the cloud, so the connection is
      // gone although the cloud has not answered.
      TestBed.inject(DongleLockChannel).operate(true);
      expect(isConnected).toBe(false);
      void channel.operate(true);
      await answerAll(['connection']);
      expect(isConnected).toBe(true);
      // Destroys the services, as leaving the screen would.
      TestBed.resetTestingModule();
      expect(isConnected).toBe(false);
    });

    it('fails when the connection is lost, and notes if the lock may have obeyed', async () => {
      const drop = () => TestBed.inject(EventsService).publish('_ble_disconnection', { mac_id });
      const channel = TestBed.inject(BluetoothLockChannel);
      void channel.operate(false);
      // No connection has been made yet, so this event must belong to an older one and is ignored.
      drop();
      expect(view().phase).toBe('connecting');
      await answerAll(['connection']);
      drop();
      // Without the session the command cannot have been sent, so there must be no note; after the
      // session, below, it is on its way and the note is required.
      expect(view()).toEqual({
        phase: 'failed',
        failure: expect.objectContaining({ code: 'E303' }),
      });
      void channel.operate(false);
      await answerAll(['connection', 'session']);
      drop();
      expect(view()).toMatchObject({ ...failed('E303'), notes });
    });

    it('does not repeat errors of the cloud, but explains an ended session', async () => {
      const channel = TestBed.inject(BluetoothLockChannel);
      void channel.operate(false);
      await answerAll(['connection']);
      // A failure marked api_failed returns the view to ready instead of showing a second error. A
      // session that resolves to undefined is not an error of the cloud, so it needs the
      // explanation EA001.
      pending.session!.reject({ head: '', message: '', code: '', api_failed: true });
      await settled();
      expect(view()).toEqual({ phase: 'ready' });
      void channel.operate(false);
      await answerAll(['connection']);
      pending.session!.resolve(undefined);
      await settled();
      expect(view()).toMatchObject(failed('EA001'));
    });
  });

  describe('dongle', () => {
    // The odd status means online. The channel subscribes in its constructor, so it must be
    // injected before the first report.
    const report = (val: string, status = 1) =>
      TestBed.inject(EventsService).publish('_mqt', {
        device_id: 'd0',
        status,
        ev: { name: 'LOCK_OP', val },
      });

    // The part after the first semicolon makes the code: "0;103" gives ED103, which means no
    // response from the lock and so adds the note. "0;108" gives ED108, which is not a known
    // failure, and "0" has no second part; both fall back to ED200.
    it.each([
      ['0;101', 'ED101', false],
      ['0;103', 'ED103', true],
      ['0;108', 'ED200', false],
      ['0', 'ED200', false],
    ])('reports %s as error %s', (val, code, hasNotes) => {
      TestBed.inject(DongleLockChannel).operate(true);
      cloud.ok();
      report(val);
      expect(view()).toMatchObject(failed(code));
      expect('notes' in view()).toBe(hasNotes);
    });

    // Leaves the command forwarded, with the dongle's 20 s running.
    const sendCommand = (locked: boolean) => {
      TestBed.inject(DongleLockChannel).operate(locked);
      cloud.ok();
    };
    // toEqual ignores keys that are undefined, so this also matches a view that leaves out locked.
    const unknownState = { phase: 'operated', locked: undefined };
    const mayFollow = { ...unknownState, notes: ['LockLockPage.mayFollow'] };

    it('may respond before the cloud', () => {
      TestBed.inject(DongleLockChannel).operate(true);
      report('1');
      // Another phone may have sent the command.
      expect(view()).toEqual(unknownState);
      // The early success was remembered in isReported, so the cloud's answer confirms the command
      // at once. That uses the command up, and the next success can only be somebody else's.
      cloud.ok();
      expect(view()).toEqual({ phase: 'operated', locked: true });
      report('1');
      expect(view()).toEqual(unknownState);
    });

    it('reports the result of a command only within the timeout', () => {
      TestBed.inject(DongleLockChannel).operate(false);
      // The 20 s start when the cloud has forwarded the command, so these 15 s do not shorten them
      // and the failure comes 35 s after the start.
      vi.advanceTimersByTime(15_000);
      cloud.ok();
      vi.advanceTimersByTime(19_999);
      expect(view().phase).toBe('command');
      vi.advanceTimersByTime(1);
      expect(view()).toMatchObject({ ...failed('ETD001'), notes });
      // The operation has ended, so the late success is no longer matched to the command and the
      // state stays open.
      report('1');
      expect(view()).toEqual(unknownState);
    });

    // Only the refusal proves that the "Unlock" will not happen, so it is withdrawn and the later
    // "Lock" is certain. In the other rows it may still reach the lock after the "Lock".
    it.each([
      ['was not answered', () => cloud.err({ status: 0 }), mayFollow],
      ['caused a server error', () => cloud.err({ status: 500 }), mayFollow],
      ['was refused', () => cloud.err({ status: 400 }), { phase: 'operated', locked: true }],
      ['had no result', () => (cloud.ok(), vi.advanceTimersByTime(20_000)), mayFollow],
    ])('considers an earlier "Unlock" that %s', (_, end, shown) => {
      TestBed.inject(DongleLockChannel).operate(false);
      end();
      sendCommand(true);
      report('1');
      expect(view()).toEqual(shown);
    });

    it.each([
      ['the cloud did not answer', () => cloud.err({ status: 0 })],
      [
        'the phone was offline meanwhile',
        () => (cloud.ok(), (connectedSinceMs = performance.now())),
      ],
    ])('may report the command of another phone if %s', (_, end) => {
      TestBed.inject(DongleLockChannel).operate(true);
      // Puts the reconnection 1000 ms after the sending. At the same instant the connection would
      // still count as unbroken, because the channel compares with <=.
      vi.advanceTimersByTime(1000);
      end();
      report('1');
      expect(view()).toEqual(unknownState);
    });

    it('is ignored if it serves several locks, unless a command is pending', () => {
      // Now the shed uses d0 too, so a report may be about either lock.
      others = [{ _id: 'shed', paired_ud: { _id: 'dongle', wd_id: 'd0' } }];
      TestBed.inject(DongleLockChannel);
      report('1');
      report('0;101');
      expect(view()).toEqual({ phase: 'ready' });
      sendCommand(true);
      report('1');
      expect(view()).toEqual({ ...unknownState, isUnknownLock: true });
      sendCommand(true);
      report('0;101');
      // ED101 alone carries no note; it is added because the failure may be the other lock's, so
      // this one may have obeyed.
      expect(view()).toMatchObject({ ...failed('ED101'), notes });
    });

    it('clears the result after a minute, or when the application resumes', () => {
      const events = TestBed.inject(EventsService);
      sendCommand(true);
      report('1');
      vi.advanceTimersByTime(59_999);
      expect(view()).toEqual({ phase: 'operated', locked: true });
      vi.advanceTimersByTime(1);
      expect(view().phase).toBe('ready');
      sendCommand(true);
      // Resuming must not clear a command in progress, only a result that may be outdated.
      events.publish('__resumed', {});
      expect(view().phase).toBe('command');
      report('1');
      events.publish('__resumed', {});
      expect(view().phase).toBe('ready');
    });

    it('ignores old Bluetooth connections, and is ignored during Bluetooth commands', async () => {
      const channel = TestBed.inject(DongleLockChannel);
      void TestBed.inject(BluetoothLockChannel).operate(true);
      await settled();
      pending.connection!.resolve({ mac_id });
      await settled();
      report('1');
      // The report would otherwise have ended the Bluetooth operation. The phase is named key
      // although the open request is the session.
      expect(view().phase).toBe('key');
      channel.operate(false);
      cloud.ok();
      // This connection was given up when the dongle took over, so its loss must not fail the
      // dongle's command.
      TestBed.inject(EventsService).publish('_ble_disconnection', { mac_id });
      expect(view().phase).toBe('command');
    });

    it.each([
      [true, 'connecting', undefined],
      [false, 'ready', false],
    ])(
      'offers Bluetooth if it is offline (user is nearby: %s)',
      async (isUserNearby, phase, isOnline) => {
        isNearby = isUserNearby;
        const channel = TestBed.inject(DongleLockChannel);
        channel.operate(false);
        // Status 424 asks whether the user is nearby. Yes starts a Bluetooth operation and leaves
        // isOnline undefined; no marks the dongle as offline and returns to ready.
        cloud.err({ status: 424 });
        await settled();
        expect(view().phase).toBe(phase);
        expect(TestBed.inject(BluetoothLockChannel).isRunning()).toBe(isUserNearby);
        expect(channel.isOnline()).toBe(isOnline);
      },
    );

    it('is selected when it comes online, unless the user chooses otherwise', () => {
      const channel = TestBed.inject(DongleLockChannel);
      // Has no ev, so only the parity of the status counts: 3 and 1 are online, 2 is offline.
      const hear = (status: number) =>
        TestBed.inject(EventsService).publish('_mqt', { device_id: 'd0', status, data: {} });
      hear(3);
      expect([channel.isOnline(), channel.isSelected()]).toEqual([true, true]);
      channel.isSelected.set(false);
      // From 3 to 1 the dongle stays online, so the user's choice is kept; only going offline and
      // back resets it.
      hear(1);
      expect(channel.isSelected()).toBe(false);
      hear(2);
      hear(1);
      expect(channel.isSelected()).toBe(true);
    });
  });

  const hint = 'LockLockPage.noteRemoteUnlock';
  // The code -4043 must be recognised as a number and as text. The hint belongs to unlocking
  // alone, and after a 504 the command may have got through, so the note is added.
  it.each([
    ['refused', true, { status: 424, error: {} }, 'ETGO101', []],
    ['refused', false, { status: 424, error: {} }, 'ETGO101', [hint]],
    ['not enabled', true, { status: 400, error: { code: -4043 } }, 'ETGO101', []],
    ['not enabled', false, { status: 400, error: { code: '-4043' } }, 'ETGO102', []],
    ['too slow for the cloud', false, { status: 504, error: {} }, 'ETGO101', [hint, ...notes]],
  ])(
    'offers Bluetooth if the command to the gateway was %s (locking: %s)',
    (_, locked, failure, code, told) => {
      TestBed.inject(ThirdPartyLockChannel).operateViaGateway(locked);
      cloud.err(failure);
      const offers = { bluetoothRetry: { locked }, offersRemoteUnlock: !locked };
      expect(view()).toMatchObject({ ...failed(code), ...offers, notes: told });
      // After a minute the offer to retry lapses while the failure stays visible.
      vi.advanceTimersByTime(60_000);
      expect(view()).toMatchObject({ ...failed(code), bluetoothRetry: undefined });
    },
  );

  it('names no cause when the cloud does not answer, and offers to ask the lock', () => {
    TestBed.inject(ThirdPartyLockChannel).operateViaGateway(false);
    cloud.err({ status: 0 });
    const expected = { ...failed('ETC001'), isResultUnknown: true };
    expect(view()).toMatchObject({ ...expected, bluetoothRetry: { locked: false } });
    // After a server error the dongle may still get the command.
    for (const status of [0, 500]) {
      TestBed.inject(DongleLockChannel).operate(false);
      cloud.err({ status });
      expect(view()).toMatchObject(expected);
    }
  });

  describe('after an "Unlock" without a response from the gateway', () => {
    const unknownState = { locked: undefined, notes: ['LockLockPage.mayFollow'] };
    // The unanswered "Unlock" stays pending, so even the confirmed "Lock" cannot settle the state.
    beforeEach(() => {
      const channel = TestBed.inject(ThirdPartyLockChannel);
      channel.operateViaGateway(false);
      cloud.err({ status: 0 });
      channel.operateViaGateway(true);
      cloud.ok();
    });

    it('the state is unknown until it is read from the lock', async () => {
      expect(view()).toMatchObject(unknownState);
      void TestBed.inject(ThirdPartyLockChannel).readLockState();
      await settled();
      pending.access!.resolve({ lockData: 'd', lockMac: 'm' });
      await settled();
      pending.log!.resolve('[{"recordType":28,"operateDate":2},{"recordType":26,"operateDate":1}]');
      await settled();
      // Reading the lock settles the doubt: a definite state and no notes.
      expect(view()).toEqual({ phase: 'operated', locked: false });
    });

    it('the command stays pending after a restart of the application, but not forever', () => {
      vi.advanceTimersByTime(60_000);
      TestBed.resetTestingModule();
      const commands = TestBed.inject(PendingLockCommands);
      // The pending "Unlock" could still open a locked lock but would change nothing on an
      // unlocked one. It lapses within three minutes of being sent: one before the restart and two
      // after it.
      expect(commands.mayStillChange('lock', true)).toBe(true);
      expect(commands.mayStillChange('lock', false)).toBe(false);
      vi.advanceTimersByTime(2 * 60_000);
      expect(commands.mayStillChange('lock', true)).toBe(false);
    });
  });

  it('leaves the state open if the answer comes after the phone has slept', () => {
    TestBed.inject(ThirdPartyLockChannel).operateViaGateway(true);
    vi.advanceTimersByTime(20_000);
    // Moves the date without running timers, as when the phone sleeps: no timeout fires, so the
    // code has to notice the gap by itself.
    vi.setSystemTime(Date.now() + 60_000);
    cloud.ok();
    expect(view()).toMatchObject({ locked: undefined, notes: ['LockLockPage.longAgo'] });
  });

  it('sends nothing if the phone has slept while it looked up the access data', async () => {
    void TestBed.inject(ThirdPartyLockChannel).operateViaBluetooth(false);
    await settled();
    vi.setSystemTime(Date.now() + 60_000);
    pending.access!.resolve({ lockData: 'd', lockMac: 'm' });
    await settled();
    // No request was made at all: pending starts empty in each case.
    expect(pending.sdk).toBeUndefined();
    expect(view()).toMatchObject(failed('ETTO101'));
  });

  it('leaves the state open if two commands overlapped', () => {
    const channel = TestBed.inject(ThirdPartyLockChannel);
    channel.operateViaGateway(false);
    // The second command overwrites cloud, so the first one's callbacks are kept here.
    const unlock = cloud;
    channel.operateViaGateway(true);
    unlock.ok();
    cloud.ok();
    expect(view()).toMatchObject({ phase: 'operated', locked: undefined });
  });

  it('sends nothing if the access data arrive too late', async () => {
    void TestBed.inject(ThirdPartyLockChannel).operateViaBluetooth(false);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(view()).toMatchObject(failed('ETTO101'));
    // The lookup has already failed, so its late result must not send a command that the user no
    // longer expects.
    pending.access!.resolve({ lockData: 'd', lockMac: 'm' });
    await settled();
    expect(pending.sdk).toBeUndefined();
    expect(view()).toMatchObject(failed('ETTO101'));
  });

  it('shows a timeout if the lock does not respond, and a late response all the same', async () => {
    void TestBed.inject(ThirdPartyLockChannel).operateViaBluetooth(true);
    await settled();
    pending.access!.resolve({ lockData: 'd', lockMac: 'm' });
    await settled();
    vi.advanceTimersByTime(30_000);
    expect(view()).toMatchObject({ ...failed('ET004'), notes });
    // Unlike the timed-out Bluetooth requests above, this late answer replaces the failure, since
    // it tells what the lock did.
    pending.sdk!.resolve(undefined);
    await settled();
    expect(view()).toEqual({ phase: 'operated', locked: true });
  });

  it("shows the lock's error code, or a note if there is none", async () => {
    const channel = TestBed.inject(ThirdPartyLockChannel);
    // The lock's own word is appended to the code. Without one it is unclear whether the lock
    // refused, hence the note.
    for (const [word, code, hasNotes] of [
      ['0x400', 'ETTO103 - 0x400', false],
      ['', 'ETTO103', true],
    ] as const) {
      void channel.operateViaBluetooth(false);
      await settled();
      pending.access!.resolve({ lockData: 'd', lockMac: 'm' });
      await settled();
      pending.sdk!.reject(new Error(word));
      await settled();
      expect(view()).toMatchObject(failed(code));
      expect('notes' in view()).toBe(hasNotes);
    }
  });

  it.each([
    ['answers', 'ETTO103 - 0x1'],
    ['also refuses', 'ETTO106'],
  ])(
    'after a refused command the lock %s a plain reading with the newest access data',
    async (what, code) => {
      void TestBed.inject(ThirdPartyLockChannel).operateViaBluetooth(false);
      await settled();
      pending.access!.resolve({ lockData: 'old', lockMac: 'm' });
      await settled();
      pending.sdk!.reject(new Error('0x1'));
      await settled();
      // Answers a second lookup, made after the refusal. If the lock then tells its time, the
      // first error stands; if it refuses that as well, ETTO106 replaces it.
      pending.access!.resolve({ lockData: 'new', lockMac: 'm' });
      await settled();
      if (what === 'answers') pending.time!.resolve({ timestamp: 1 });
      else pending.time!.reject(new Error('0x10'));
      await settled();
      expect(view()).toMatchObject(failed(code));
    },
  );
});
