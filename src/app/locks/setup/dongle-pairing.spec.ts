/*
 * Drives `DonglePairing` through its phases with fake timers and with fakes for Bluetooth, MQTT,
 * the cloud and the offer to pair again. `begin` runs the flow up to the open key request; a test
 * then answers through `cloud`, reports as the dongle through `receive`, and calls `settled`
 * before it checks the phase. `beforeEach` rebuilds the shared state, so requests and offers do
 * not carry over between tests.
 */
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { EventsService } from '../../core/events.service';
import { BLEService } from '../../core/locks/ble.service';
import { UserDevice } from '../../core/model/device';
import { Err, Ok } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { DonglePairing } from './dongle-pairing';
import { RepairingOffer } from './repairing-offer';

/**
 * The service is not provided automatically, so a component has to provide it, as a page would.
 */
@Component({ template: '', providers: [DonglePairing] })
class Page {
  readonly pairing = inject(DonglePairing);
}

describe('DonglePairing', () => {
  const lock: UserDevice = { _id: 'L', wd_id: 'a4cf12000012', device_name: 'Door' };
  const dongle: UserDevice = { _id: 'D', wd_id: 'a4cf12000013', device_name: 'Dongle' };
  // The lock's `wd_id` in MAC notation: a4cf12000012 becomes A4:CF:12:00:00:12.
  const mac_id = 'A4:CF:12:00:00:12';
  let pairing: DonglePairing;
  let events: EventsService;
  let isPresent: boolean;
  let ble: Record<
    | 'requireBluetooth'
    | 'establishConnection'
    | 'establishSession2'
    | 'sendOfflineKeyToDongle'
    | 'release',
    ReturnType<typeof vi.fn>
  >;
  /** Requests to the cloud: first the key, then the pairing. */
  let cloud: { ok: Ok; err: Err }[];
  /** Locks that the user was asked to pair again. */
  let offered: UserDevice[];

  // Advancing by 0 ms runs pending promise callbacks without bringing a deadline closer.
  const settled = () => vi.advanceTimersByTimeAsync(0);
  const receive = (device_id: string, val: string) =>
    events.publish('_mqt', { device_id, ev: { name: 'LOCK_PR', val } });
  /** Runs until the key is sent to the cloud. */
  async function begin() {
    pairing.testConnection(lock, dongle);
    // The fakes answer at once, so the only wait is the 1500 ms between reading the key and
    // sending it. With less, `cloud` would still be empty.
    await vi.advanceTimersByTimeAsync(1500);
  }

  beforeEach(() => {
    vi.useFakeTimers();
    isPresent = true;
    cloud = [];
    offered = [];
    ble = {
      establishConnection: vi.fn(async () => ({ mac_id })),
      establishSession2: vi.fn(async () => ({})),
      sendOfflineKeyToDongle: vi.fn(async () => 'key'),
      requireBluetooth: vi.fn(async () => undefined),
      release: vi.fn(async () => undefined),
    };
    // Leaves each request open until a test calls `ok` or `err`, so tests choose whether the cloud
    // or the dongle responds first.
    const ask = (_body: object, ok: Ok, err: Err) => void cloud.push({ ok, err });
    const mqtt = {
      unsafePublish: () => undefined,
      // Read at each call, so a test can bring the dongle online halfway.
      whatsMyStatus: () => isPresent,
      getEventConstants: () => ({ LOCK_OFFLINE_KEY_RECEIVED: 'LOCK_PR' }),
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: BLEService, useValue: ble },
        { provide: DeviceMqttService, useValue: mqtt },
        {
          provide: RepairingOffer,
          useValue: { show: (one: UserDevice) => offered.push(one) },
        },
        {
          provide: DataService,
          useValue: { postSendOfflineKey: ask, postPairedUDforADevice: ask },
        },
      ],
    });
    pairing = TestBed.createComponent(Page).componentInstance.pairing;
    events = TestBed.inject(EventsService);
  });
  afterEach(() => vi.useRealTimers());

  it('connects to the lock only if the dongle is online', async () => {
    isPresent = false;
    pairing.testConnection(lock, dongle);
    // The message only prompts another look at `whatsMyStatus`, which still says offline here. Its
    // `status` is not read.
    events.publish('_mqt', { device_id: dongle.wd_id, data: {}, status: 2 });
    await settled();
    expect(ble.establishConnection).not.toHaveBeenCalled();
    isPresent = true;
    events.publish('_mqt', { device_id: dongle.wd_id, data: {}, status: 3 });
    await settled();
    expect(ble.establishConnection).toHaveBeenCalledWith(mac_id);
  });

  it('accepts an early report from the dongle once the cloud has responded, and none from other devices', async () => {
    await begin();
    // If this report counted, code 106 would end the pairing in "failed".
    receive('another', '0;106;');
    // The report is kept in a promise that is read only after the cloud's response, so the phase
    // stays "key" for now.
    receive(dongle.wd_id, '1');
    await settled();
    expect([pairing.phase(), cloud.length]).toEqual(['key', 1]);
    cloud[0]!.ok({});
    await settled();
    expect([pairing.phase(), cloud.length]).toEqual(['recording', 2]);
    cloud[1]!.ok({});
    await settled();
    expect(pairing.phase()).toBe('done');
  });

  // In the slow case, 1.5 s plus 35 s pass the 35 s deadline of "key". The deadlines at 10 s and
  // 25 s have no effect because their phases are over, and the one at 45 s is not reached.
  it.each<[name: string, code: string, fail: () => unknown]>([
    ['refuses the key', 'EP30X', () => cloud[0]!.err()],
    ['is too slow', 'ET004', () => vi.advanceTimersByTimeAsync(35_000)],
  ])('fails when the cloud %s, and ignores late responses', async (_name, code, fail) => {
    await begin();
    await fail();
    await settled();
    expect([pairing.phase(), pairing.err_obj().code]).toEqual(['failed', code]);
    // The attempt has ended, so neither response may change the phase or cause the second request.
    cloud[0]!.ok({});
    receive(dongle.wd_id, '1');
    await settled();
    expect([pairing.phase(), cloud.length]).toEqual(['failed', 1]);
  });

  it('returns to the choice if the user has already been told why there is no session', async () => {
    // `api_failed` is what leads to "choice" instead of "failed".
    ble.establishSession2.mockRejectedValueOnce({
      head: '',
      message: '',
      code: '',
      api_failed: true,
    });
    await begin();
    expect([pairing.phase(), ble.release.mock.calls.length]).toEqual(['choice', 1]);
  });

  // "D" is the `_id` of the dongle being paired. Only a lock that already uses this dongle is at
  // risk, since its key is replaced before the dongle has the new one.
  it.each([
    ['the same dongle', 'D', 1],
    ['another dongle', 'other', 0],
  ])('tells the user who leaves early that %s may be unpaired', async (_, _id, times) => {
    const paired = { ...lock, paired_ud: { _id, wd_id: '' } };
    pairing.testConnection(paired, dongle);
    await vi.advanceTimersByTimeAsync(1500);
    pairing.leave();
    expect(offered).toEqual(Array(times).fill(paired));
    // The first call has cleared the remembered lock, so the offer is not repeated.
    pairing.leave();
    expect(offered).toHaveLength(times);
  });

  it('stops if the lock responds after the user has left the page', async () => {
    const late = Promise.withResolvers<{ mac_id: string }>();
    // Holds the pairing in "connecting"; the 1.5 s in `begin` stay below that phase's 10 s
    // deadline.
    ble.establishConnection.mockReturnValueOnce(late.promise);
    await begin();
    pairing.stop();
    expect(ble.release).toHaveBeenCalled();
    late.resolve({ mac_id });
    await settled();
    // The late answer belongs to an ended attempt, so the flow never gets to the session.
    expect([pairing.phase(), ble.establishSession2.mock.calls]).toEqual(['choice', []]);
  });
});
