/*
 * Runs `DeviceProbe` with a replaced `LanHttp` and a spied `getDeviceIPs`; the other services are
 * the real ones. The fake LAN answers at `lampAddress` and the fake cloud reports `listedAddress`,
 * so a test moves the lamp by changing one or both. The recorded hosts, timeouts and list requests
 * then show which addresses were tried and how often the cloud was asked.
 */
import { TestBed } from '@angular/core/testing';
import { LanHttp, LanRequest } from '../../platform/lan-http/lan-http';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { DeviceProbe } from './device-probe';
import { DeviceAddresses } from './device-addresses';

describe('DeviceProbe', () => {
  /** The lamp's real address, and the one that the cloud knows. */
  let lampAddress: string;
  let listedAddress: string;
  // A request to this host stays pending for good, whereas one to another wrong address is
  // rejected at once.
  const silentAddress = '10.0.0.1';
  let listRequests: number;
  let requestedHosts: string[];
  let timeouts: number[];
  let probe: DeviceProbe;
  const info = { wifi_local_name: 'lamp.local', apikey: 'K' };
  const setCurrentHome = (home: string) => localStorage.setItem('current_home', home);

  beforeEach(() => {
    localStorage.clear();
    localStorage.setItem('wubo_internet', 'online');
    setCurrentHome('lake');
    lampAddress = '10.0.0.7';
    listedAddress = '10.0.0.7';
    listRequests = 0;
    requestedHosts = [];
    timeouts = [];
    const request = ({ url, timeoutMs }: LanRequest) => {
      const { host } = new URL(url);
      requestedHosts.push(host);
      timeouts.push(timeoutMs);
      if (host === silentAddress) return new Promise(() => undefined);
      return host === lampAddress
        ? Promise.resolve({ status: 200, body: '{"relays":[1]}' })
        : Promise.reject(new Error('Connection refused'));
    };
    TestBed.configureTestingModule({ providers: [{ provide: LanHttp, useValue: { request } }] });
    vi.spyOn(TestBed.inject(DataService), 'getDeviceIPs').mockImplementation((_home, ok) => {
      listRequests++;
      // The list arrives in a later task, so a probe without an address really has to wait for it.
      setTimeout(() => ok({ 'lamp.local': listedAddress }));
    });
    probe = TestBed.inject(DeviceProbe);
  });

  it('uses the addresses of the cloud, and the stored ones after a start without it', async () => {
    const addresses = TestBed.inject(DeviceAddresses);
    // Not awaited: `getState` finds no address yet and has to wait in `whenLoaded` for this
    // response.
    void addresses.refresh();
    expect(await probe.getState('lamp', info, 2000)).toEqual({ relays: [1] });
    expect(timeouts).toEqual([2000]);

    // Emptying the addresses in memory imitates a restart. `loadCached` has to bring them back
    // from storage, and the count of list requests stays at 1.
    Object.assign(TestBed.inject(LocalService), { cloudIps: {} });
    localStorage.setItem('wubo_internet', 'offline');
    addresses.loadCached();
    expect(await probe.getState('lamp', info)).toEqual({ relays: [1] });
    expect(listRequests).toBe(1);
  });

  it('finds a device at its new address, with as few requests to the cloud as possible', async () => {
    TestBed.inject(LocalService).setLocalIp('fan.local', '10.0.0.9');
    await TestBed.inject(DeviceAddresses).refresh();
    lampAddress = '10.0.0.8';
    listedAddress = '10.0.0.8';
    // The clock jumps a minute ahead and then stands still. The first failure can therefore ask
    // the cloud again, while the later failures happen at the same instant and cause no third
    // request.
    const laterMs = performance.now() + 60_000;
    vi.spyOn(performance, 'now').mockImplementation(() => laterMs);
    expect(await probe.findState('lamp', info)).toEqual({ relays: [1] });
    expect(requestedHosts).toEqual(['10.0.0.7', '10.0.0.8']);

    lampAddress = '';
    await expect(probe.findState('lamp', info)).rejects.toBeDefined();
    await expect(probe.findState('fan', { wifi_local_name: 'fan.local' })).rejects.toBeDefined();
    expect([requestedHosts.slice(2), listRequests]).toEqual([['10.0.0.8', '10.0.0.9'], 2]);
    // The list of another home is requested even though the clock has not moved since the last
    // request.
    setCurrentHome('hill');
    await TestBed.inject(DeviceAddresses).refresh();
    expect(listRequests).toBe(3);
  });

  // In the second row the stored address never answers, so the result can only come from the
  // attempt that starts once the cloud has responded.
  it.each([
    ['', '10.0.0.7', ['10.0.0.7']],
    [silentAddress, '10.0.0.7', [silentAddress, '10.0.0.7']],
    ['10.0.0.7', '', ['10.0.0.7']],
  ])(
    'gets details with the stored address "%s" and "%s" in the cloud',
    async (stored, listed, hosts) => {
      Object.assign(TestBed.inject(LocalService), { cloudIps: { 'lamp.local': stored } });
      listedAddress = listed;
      expect(await probe.getDetails('lamp', info)).toEqual({ relays: [1] });
      expect(requestedHosts).toEqual(hosts);
    },
  );
});
