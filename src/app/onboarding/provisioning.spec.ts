import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { Err, Ok } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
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
  const network = { name: 'Home', password: '' };
  let told: { body: unknown; ok: Ok; err: Err }[];
  let sent: unknown[];

  /** A device of the home that gets other settings; it answers them with `reply`. */
  async function configured(reply: object) {
    [told, sent] = [[], []];
    const answers: Record<string, object> = {
      '/ping': { device: 'PLUG', deviceId: 'd1', cv: '2' },
      '/config?apikey=key': { wifi: [{ ssid: 'Old' }], maxNetworks: 2 },
    };
    const accessPoint = {
      ask: (path: string) => Promise.resolve(answers[path]),
      configure: (path: string, { wifi }: { wifi: object }, id: string) => {
        sent.push(path, wifi, id);
        return Promise.resolve(reply);
      },
    };
    const postUpdateDeviceCs = (body: unknown, ok: Ok, err: Err) => told.push({ body, ok, err });
    const local = { setSecret: () => undefined, getInternetStatus: () => 'offline' };
    TestBed.configureTestingModule({
      providers: [
        { provide: AccessPoint, useValue: accessPoint },
        { provide: DataService, useValue: { background: { as: () => ({ postUpdateDeviceCs }) } } },
        { provide: DeviceMqttService, useValue: { unsafePublish: () => undefined } },
        { provide: LocalService, useValue: local },
        { provide: AlertService, useValue: {} },
        { provide: Say, useValue: {} },
      ],
    });
    const provisioning = TestBed.runInInjectionContext(
      () => new Provisioning({ homeId: 'h1' } as SetupStep, signal(details), signal(false)),
    );
    await provisioning.contact();
    hear('d1', 1);
    expect(provisioning.progress()).toBe(25);
    await provisioning.send(network, {});
    return provisioning;
  }
  const hear = (device_id: string, status: number) =>
    TestBed.inject(EventsService).publish('_mqt', { device_id, status, data: {} });

  it('keeps the networks that a device holds, and is done only when this device is heard', async () => {
    const { progress } = await configured({});
    expect(sent).toEqual([
      '/config?apikey=key',
      [
        { ssid: 'Home', pass: '' },
        { ssid: 'Old', pass: '==AbsVnb' },
      ],
      'd1',
    ]);
    hear('d2', 1);
    hear('d1', 2);
    expect(progress()).toBe(75);
    hear('d1', 3);
    await vi.waitFor(() => expect(progress()).toBe(100), 10_000);
    expect(told).toEqual([]);
  });

  it('is not done before the cloud has taken the new secret, and offers it with each sign of the device', async () => {
    const { progress } = await configured({ cs: 'new' });
    hear('d1', 1);
    hear('d1', 3);
    expect(told.map(({ body }) => body)).toEqual([{ cs: 'new', device_id: 'd1' }]);
    expect(progress()).toBe(75);
    told[0]!.err();
    await vi.waitFor(() => expect(progress()).toBe(-75), 10_000);
    hear('d1', 1);
    expect(told).toHaveLength(2);
    expect(progress()).toBe(-75);
    told[1]!.ok({});
    await vi.waitFor(() => expect(progress()).toBe(100), 10_000);
    hear('d1', 1);
    expect(told).toHaveLength(2);
  });
});
