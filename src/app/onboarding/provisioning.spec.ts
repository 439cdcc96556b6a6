import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { HomeRecords } from '../core/homes/home-records';
import { Err, Ok } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { WifiPasswords } from '../core/devices/wifi-passwords';
import { LocalService } from '../core/storage/local.service';
import { LanPermission } from '../platform/lan-permission/lan-permission';
import { SetupStep } from '../ui/setup/setup-step';
import { AccessPoint } from './access-point';
import { Provisioning } from './provisioning';

describe('Provisioning', () => {
  const details = {
    wifi_hot_name: 'DEVICE-d1',
    type_name: 'PLUG',
    type_alias_name: 'Plug',
    device_id: 'd1',
    apikey: 'key',
    apiSecret: 'secret',
  };
  const network = { name: 'Home', password: 'sesame' };
  let requests: { body: unknown; ok: Ok; err: Err }[];
  let sent: unknown[];

  /** Configures a device, which responds with `reply`. It is in the list of the home. */
  async function configure(reply: object, { isNew = false } = {}) {
    requests = [];
    sent = [];
    const answers: Record<string, object> = {
      '/ping': { device: 'PLUG', deviceId: 'd1', cv: '2' },
      '/config?apikey=key': { wifi: [{ ssid: 'Old' }], maxNetworks: 2 },
    };
    const accessPoint = {
      get: (path: string) => Promise.resolve(answers[path]),
      configure: (path: string, { wifi }: { wifi: object }, id: string) => {
        sent.push(path, wifi, id);
        return Promise.resolve(reply);
      },
    };
    const postUpdateDeviceCs = (body: unknown, ok: Ok, err: Err) =>
      requests.push({ body, ok, err });
    const local = { setSecret: () => undefined, getInternetStatus: () => 'offline' };
    TestBed.configureTestingModule({
      providers: [
        { provide: AccessPoint, useValue: accessPoint },
        {
          provide: DataService,
          useValue: { background: { withOptions: () => ({ postUpdateDeviceCs }) } },
        },
        { provide: DeviceMqttService, useValue: { unsafePublish: () => undefined } },
        { provide: LocalService, useValue: local },
        { provide: AlertService, useValue: {} },
        {
          provide: HomeRecords,
          useValue: { index: () => ({ devices: new Map([['u1', { wd_id: 'd1' }]]) }) },
        },
        { provide: Say, useValue: {} },
      ],
    });
    const provisioning = TestBed.runInInjectionContext(
      () => new Provisioning({ homeId: 'h1' } as SetupStep, signal(details), signal(isNew)),
    );
    await provisioning.contact();
    receive('d1', 1);
    expect(provisioning.phase()).toBe('choosingNetwork');
    await provisioning.send(network, {});
    return provisioning;
  }
  const receive = (device_id: string, status: number) =>
    TestBed.inject(EventsService).publish('_mqt', { device_id, status, data: {} });

  it('ends the search when the phone does not allow access to the LAN, and explains why', async () => {
    const ask = vi.fn(() => Promise.resolve());
    TestBed.configureTestingModule({
      providers: [
        { provide: AccessPoint, useValue: { get: () => Promise.reject(new Error('Refused')) } },
        { provide: LanPermission, useValue: { state: () => Promise.resolve('denied') } },
        { provide: AlertService, useValue: { showConfirmWithCustomButtons: ask } },
      ],
    });
    const provisioning = TestBed.runInInjectionContext(
      () => new Provisioning({} as SetupStep, signal(details), signal(true)),
    );
    await provisioning.contact();
    expect(provisioning.phase()).toBe('searchFailed');
    expect(ask).toHaveBeenCalledOnce();
  });

  it('keeps the networks saved on a device, and is done only when this device is online', async () => {
    const { phase } = await configure({});
    expect(sent).toEqual([
      '/config?apikey=key',
      [
        { ssid: 'Home', pass: 'l1WYzV2c' },
        { ssid: 'Old', pass: '==AbsVnb' },
      ],
      'd1',
    ]);
    receive('d2', 1);
    receive('d1', 2);
    expect(phase()).toBe('joining');
    receive('d1', 3);
    await vi.waitFor(() => expect(phase()).toBe('done'), 10_000);
    expect(requests).toEqual([]);
  });

  it('is done only when the cloud has the new secret, which it sends again with each message from the device', async () => {
    const { phase } = await configure({ cs: 'new' });
    receive('d1', 1);
    receive('d1', 3);
    expect(requests.map(({ body }) => body)).toEqual([{ cs: 'new', device_id: 'd1' }]);
    expect(phase()).toBe('joining');
    requests[0]!.err();
    await vi.waitFor(() => expect(phase()).toBe('configFailed'), 10_000);
    receive('d1', 1);
    expect(requests).toHaveLength(2);
    expect(phase()).toBe('configFailed');
    requests[1]!.ok({});
    await vi.waitFor(() => expect(phase()).toBe('done'), 10_000);
    receive('d1', 1);
    expect(requests).toHaveLength(2);
  });

  it('sends the new secret of a device that is added to its home again, without waiting for its name', async () => {
    const { phase } = await configure({ cs: 'new' }, { isNew: true });
    receive('d1', 1);
    expect(requests.map(({ body }) => body)).toEqual([{ cs: 'new', device_id: 'd1' }]);
    await vi.waitFor(() => expect(phase()).toBe('done'));
  });

  it('remembers the password with which a device has joined, unless the device knows other networks', async () => {
    const passwords = () => TestBed.inject(WifiPasswords);
    await configure({});
    receive('d1', 1);
    expect(passwords().getSaved('Home')).toBe('');
    TestBed.resetTestingModule();
    await configure({}, { isNew: true });
    expect(passwords().getSaved('Home')).toBe('');
    receive('d1', 1);
    expect(passwords().getSaved('Home')).toBe('sesame');
  });
});
