import { TestBed } from '@angular/core/testing';
import { LanHttp, LanRequest } from '../../platform/lan-http/lan-http';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { DeviceProbe } from './device-probe';
import { DeviceAddresses } from './device-addresses';

describe('DeviceProbe', () => {
  /** Where the lamp is, and where the cloud says that it is. */
  let [lamp, listed] = ['', ''];
  const silent = '10.0.0.1';
  let listings: number;
  let asked: string[];
  let limits: number[];
  let probe: DeviceProbe;
  const info = { wifi_local_name: 'lamp.local', apikey: 'K' };
  const inUse = (home: string) => localStorage.setItem('current_home', home);

  beforeEach(() => {
    localStorage.clear();
    localStorage.setItem('wubo_internet', 'online');
    inUse('lake');
    [lamp, listed] = ['10.0.0.7', '10.0.0.7'];
    [listings, asked, limits] = [0, [], []];
    const request = ({ url, timeoutMs }: LanRequest) => {
      const { host } = new URL(url);
      asked.push(host);
      limits.push(timeoutMs);
      if (host === silent) return new Promise(() => undefined);
      return host === lamp
        ? Promise.resolve({ status: 200, body: '{"relays":[1]}' })
        : Promise.reject(new Error('Nobody there'));
    };
    TestBed.configureTestingModule({ providers: [{ provide: LanHttp, useValue: { request } }] });
    vi.spyOn(TestBed.inject(DataService), 'getDeviceIPs').mockImplementation((_home, ok) => {
      listings++;
      setTimeout(() => ok({ 'lamp.local': listed }));
    });
    probe = TestBed.inject(DeviceProbe);
  });

  it('knows a device by the list of the cloud, which is kept for a start without it', async () => {
    const addresses = TestBed.inject(DeviceAddresses);
    void addresses.refresh();
    expect(await probe.getState('lamp', info, 2000)).toEqual({ relays: [1] });
    expect(limits).toEqual([2000]);

    Object.assign(TestBed.inject(LocalService), { listedIps: {} });
    localStorage.setItem('wubo_internet', 'offline');
    addresses.loadCached();
    expect(await probe.getState('lamp', info)).toEqual({ relays: [1] });
    expect(listings).toBe(1);
  });

  it('finds a device again that has another address by now, and asks the cloud no more than it must', async () => {
    TestBed.inject(LocalService).setLocalIp('fan.local', '10.0.0.9');
    await TestBed.inject(DeviceAddresses).refresh();
    [lamp, listed] = ['10.0.0.8', '10.0.0.8'];
    const laterMs = performance.now() + 60_000;
    vi.spyOn(performance, 'now').mockImplementation(() => laterMs);
    expect(await probe.findState('lamp', info)).toEqual({ relays: [1] });
    expect(asked).toEqual(['10.0.0.7', '10.0.0.8']);

    lamp = '';
    await expect(probe.findState('lamp', info)).rejects.toBeDefined();
    await expect(probe.findState('fan', { wifi_local_name: 'fan.local' })).rejects.toBeDefined();
    expect([asked.slice(2), listings]).toEqual([['10.0.0.8', '10.0.0.9'], 2]);
    inUse('hill');
    await TestBed.inject(DeviceAddresses).refresh();
    expect(listings).toBe(3);
  });

  it.each([
    ['', '10.0.0.7', ['10.0.0.7']],
    [silent, '10.0.0.7', [silent, '10.0.0.7']],
    ['10.0.0.7', '', ['10.0.0.7']],
  ])('known at "%s" and listed at "%s", tells of itself', async (known, listedNow, hosts) => {
    Object.assign(TestBed.inject(LocalService), { listedIps: { 'lamp.local': known } });
    listed = listedNow;
    expect(await probe.getDetails('lamp', info)).toEqual({ relays: [1] });
    expect(asked).toEqual(hosts);
  });
});
