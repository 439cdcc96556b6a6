import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../../test-providers';
import { Bluetooth, Characteristic } from '../../platform/bluetooth/bluetooth';
import { EventsService } from '../events.service';
import { BLEService } from './ble.service';

const mac = 'A4:CF:12:00:01:07';
const bytesOf = (text: string) => new TextEncoder().encode(text);
const serial = (characteristic: string, ...properties: string[]): Characteristic => ({
  service: 'serial',
  characteristic,
  properties,
});

describe('the serial link', () => {
  /** A peripheral in the phone's reach. */
  const peripheral = {
    offered: [] as Characteristic[],
    isThere: true,
    isBusy: false,
    written: [] as string[],
    say: (_text: string) => undefined as void,
    drop: () => undefined as void,
  };
  let ble: BLEService;
  let connectedTo: string;

  beforeEach(() => {
    const both = serial('both', 'Notify', 'WriteWithoutResponse');
    const offered = [serial('silent', 'Notify'), both, serial('late', ...both.properties)];
    Object.assign(peripheral, { offered, isThere: true, isBusy: false, written: [] });
    const bluetooth: Partial<Bluetooth> = {
      isEnabled: async () => true,
      disconnect: async () => undefined,
      async scan(_ms, found) {
        const company = [1, 2];
        found({
          id: 'too long',
          manufacturerData: Uint8Array.of(...company, 164, 207, 18, 0, 1, 7, 9),
        });
        found({ id: 'silent' });
        found({ id: 'own', manufacturerData: Uint8Array.of(...company, 164, 207, 18, 0, 1, 7) });
      },
      async connect(id, dropped) {
        if (!peripheral.isThere) throw new Error('Out of reach');
        connectedTo = id;
        peripheral.drop = dropped;
        return peripheral.offered;
      },
      requestMtu: async () => undefined,
      async subscribe(_id, { characteristic }, heard) {
        if (peripheral.isBusy) throw new Error('Busy');
        expect(characteristic).toBe('both');
        peripheral.say = (text) => heard(bytesOf(text));
      },
      async write(_id, { characteristic }, bytes) {
        if (!peripheral.isThere) throw new Error('Out of reach');
        peripheral.written.push(`${characteristic}: ${new TextDecoder().decode(bytes)}`);
      },
    };
    TestBed.configureTestingModule({ providers: [{ provide: Bluetooth, useValue: bluetooth }] });
    ble = TestBed.inject(BLEService);
  });

  it('asks for the secret in one line, and puts the answer together from its parts', async () => {
    const { mac_id } = await ble.establishConnection(mac);
    const secret = ble.getCS(mac_id, 'word');
    peripheral.say('no record\n');
    peripheral.say('{"cs":');
    peripheral.say('"ours"}\n{"s');
    expect(await secret).toBe('ours');
    expect(peripheral.written).toEqual(['both: word\n']);

    // What began behind the line goes on in the next part.
    const next = ble.getCS(mac_id, 'word\n');
    peripheral.say('s":1}\n');
    await expect(next).rejects.toMatchObject({ code: 'E901' });
    peripheral.isThere = false;
    await expect(ble.getCS(mac_id, 'word')).rejects.toMatchObject({ code: 'E203' });
  });

  it.each([
    ['E101', { isBusy: true }],
    ['E102', { offered: [serial('silent', 'Notify'), serial('deaf', 'WriteWithoutResponse')] }],
    ['E103', { offered: [] }],
    ['E104', { isThere: false }],
  ])('says %s when it cannot connect', async (code, state) => {
    Object.assign(peripheral, state);
    await expect(ble.establishConnection(mac)).rejects.toMatchObject({ code });
  });

  it('finds a device on an iPhone by the address that it advertises', async () => {
    TestBed.inject(TestSimulatorLink).state = { platform: 'ios' };
    expect(await ble.establishConnection(mac)).toEqual({ mac_id: 'own' });
    expect(connectedTo).toBe('own');
    // Nothing advertises an address that is none.
    await expect(ble.establishConnection('')).rejects.toMatchObject({ code: 'E104' });
  });

  it('makes no connection that nobody waits for any more', async () => {
    connectedTo = 'nobody';
    const connected = ble.establishConnection(mac);
    await ble.release();
    await expect(connected).rejects.toMatchObject({ code: 'E104' });
    expect(connectedTo).toBe('nobody');
  });

  it('tells of a link that drops, but not of one that was ended', async () => {
    const lost: string[] = [];
    TestBed.inject(EventsService).subscribe('_ble_disconnection', ({ mac_id }) =>
      lost.push(mac_id),
    );
    await ble.establishConnection(mac);
    await ble.disconnectToDevice(mac);
    peripheral.drop();
    expect(lost).toEqual([]);
    await ble.establishConnection(mac);
    peripheral.drop();
    peripheral.drop();
    expect(lost).toEqual([mac]);
  });
});
