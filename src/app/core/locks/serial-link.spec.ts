/*
 * Tests the connection and line handling of `SerialLink` through `BLEService`, with a fake
 * `Bluetooth` in place of the phone's. The shared `peripheral` object is both the control panel
 * and the record: tests set its state to provoke failures, and read what was written to it.
 * Connecting and subscribing store the callbacks of `SerialLink` in it, so a test must connect
 * before it can play the device with `send` or `disconnect`.
 */
import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../../test-providers';
import { Bluetooth, Characteristic } from '../../platform/bluetooth/bluetooth';
import { AlertService } from '../dialogs/alert.service';
import { EventsService } from '../events.service';
import { LockErrorRecord } from '../model/lock';
import { BLEService } from './ble.service';

/**
 * The scan below advertises the same address in decimal bytes: A4 is 164, CF is 207 and 12 is 18,
 * followed by 0, 1 and 7.
 */
const mac = 'A4:CF:12:00:01:07';
const bytesOf = (text: string) => new TextEncoder().encode(text);
const serial = (characteristic: string, ...properties: string[]): Characteristic => ({
  service: 'serial',
  characteristic,
  properties,
});

describe('SerialLink', () => {
  const peripheral = {
    characteristics: [] as Characteristic[],
    isInRange: true,
    isBusy: false,
    written: [] as string[],
    // Placeholders until `subscribe` and `connect` replace them with the callbacks of the code
    // under test.
    send: (_text: string) => undefined as void,
    disconnect: () => undefined as void,
  };
  let ble: BLEService;
  let connectedTo: string;

  beforeEach(() => {
    const both = serial('both', 'Notify', 'WriteWithoutResponse');
    // Only the first characteristic that can both notify and be written to may be used: 'silent'
    // lacks a property, and 'late' has both but comes after 'both'.
    const characteristics = [serial('silent', 'Notify'), both, serial('late', ...both.properties)];
    // Changes the object in place, because the fake's functions below refer to this same object.
    Object.assign(peripheral, { characteristics, isInRange: true, isBusy: false, written: [] });
    const bluetooth: Partial<Bluetooth> = {
      isEnabled: async () => true,
      disconnect: async () => undefined,
      async scan(_ms, found) {
        // Two leading bytes that must be skipped before the address is compared.
        const company = [1, 2];
        found({
          id: 'too long',
          manufacturerData: Uint8Array.of(...company, 164, 207, 18, 0, 1, 7, 9),
        });
        // Has no manufacturer data at all, which must neither match nor throw.
        found({ id: 'silent' });
        found({ id: 'own', manufacturerData: Uint8Array.of(...company, 164, 207, 18, 0, 1, 7) });
      },
      // Keeps the id, so tests can tell which device was chosen or that none was.
      async connect(id, onDisconnected) {
        if (!peripheral.isInRange) throw new Error('Out of reach');
        connectedTo = id;
        peripheral.disconnect = onDisconnected;
        return peripheral.characteristics;
      },
      requestMtu: async () => undefined,
      async subscribe(_id, { characteristic }, onBytes) {
        if (peripheral.isBusy) throw new Error('Busy');
        // A wrong choice throws inside `subscribe`, so it appears as a connection failure with
        // E101.
        expect(characteristic).toBe('both');
        peripheral.send = (text) => onBytes(bytesOf(text));
      },
      async write(_id, { characteristic }, bytes) {
        if (!peripheral.isInRange) throw new Error('Out of reach');
        // The prefix shows which characteristic received the line.
        peripheral.written.push(`${characteristic}: ${new TextDecoder().decode(bytes)}`);
      },
    };
    TestBed.configureTestingModule({ providers: [{ provide: Bluetooth, useValue: bluetooth }] });
    ble = TestBed.inject(BLEService);
  });

  it('requests the secret in one line, and joins the parts of the response', async () => {
    const { mac_id } = await ble.establishConnection(mac);
    // Not awaited yet: `getCS` installs its message handler synchronously, so the device can
    // respond from the next line on.
    const secret = ble.getCS(mac_id, 'word');
    // Not a JSON object, so it arrives as an undefined message, which `getCS` skips while it keeps
    // waiting.
    peripheral.send('no record\n');
    peripheral.send('{"cs":');
    // Completes the line `{"cs":"ours"}`; the `{"s` after the line break stays in the buffer.
    peripheral.send('"ours"}\n{"s');
    expect(await secret).toBe('ours');
    // The missing line break was added once.
    expect(peripheral.written).toEqual(['both: word\n']);

    // The rest of the last part begins the next line.
    const next = ble.getCS(mac_id, 'word\n');
    // Together with the rest this makes `{"ss":1}`, a valid object without a secret, hence E901.
    peripheral.send('s":1}\n');
    await expect(next).rejects.toMatchObject({ code: 'E901' });
    // Now the write itself fails, which gives the code that `getCS` passes for this case.
    peripheral.isInRange = false;
    await expect(ble.getCS(mac_id, 'word')).rejects.toMatchObject({ code: 'E203' });
  });

  // Each row breaks a different step: subscribing, finding one characteristic with both
  // properties, finding any characteristic, and connecting.
  it.each([
    ['E101', { isBusy: true }],
    [
      'E102',
      { characteristics: [serial('silent', 'Notify'), serial('deaf', 'WriteWithoutResponse')] },
    ],
    ['E103', { characteristics: [] }],
    ['E104', { isInRange: false }],
  ])('fails with %s when it cannot connect', async (code, state) => {
    Object.assign(peripheral, state);
    await expect(ble.establishConnection(mac)).rejects.toMatchObject({ code });
  });

  it('finds a device on an iPhone by its advertised address', async () => {
    TestBed.inject(TestSimulatorLink).state = { platform: 'ios' };
    // The result is the peripheral's id, not the address, since an iPhone needs that id for all
    // further calls.
    expect(await ble.establishConnection(mac)).toEqual({ mac_id: 'own' });
    expect(connectedTo).toBe('own');
    // Without an address no device is found.
    await expect(ble.establishConnection('')).rejects.toMatchObject({ code: 'E104' });
  });

  it('does not connect after it was released', async () => {
    // `beforeEach` does not reset this variable, so a marker is needed to show that `connect` was
    // not called.
    connectedTo = 'nobody';
    const connected = ble.establishConnection(mac);
    // Runs while the attempt still waits for the Bluetooth check. It clears the latest connection,
    // which the attempt compares with its own just before connecting.
    await ble.release();
    await expect(connected).rejects.toMatchObject({ code: 'E104' });
    expect(connectedTo).toBe('nobody');
  });

  // The elapsed time must be below `answerTimeoutMs`, so these rows need a limit above 30 and at
  // most 60 seconds.
  it.each([
    ['follows', 30_000, undefined],
    ['does not follow', 60_000, 'E106'],
  ])('%s the phone’s question about Bluetooth after %i ms', async (_, ms, code) => {
    // Only the clock is faked; promises and timers run as usual, and `enable` below moves the
    // clock forward.
    vi.useFakeTimers({ toFake: ['Date'] });
    const showConfirm = async (
      ...[, text, , , , onOk]: Parameters<AlertService['showConfirm']>
    ) => {
      // The question must name the command that will follow. Confirming at once leaves the phone's
      // own question as the only delay.
      expect(text).toContain('Unlock Back Door');
      onOk();
    };
    vi.spyOn(TestBed.inject(AlertService), 'showConfirm').mockImplementation(showConfirm);
    Object.assign(TestBed.inject(Bluetooth), {
      isEnabled: async () => false,
      enable: async () => void vi.setSystemTime(Date.now() + ms),
    });
    // Success resolves to undefined, so the first row expects no code.
    const failure = await ble.requireBluetooth('Unlock Back Door').catch((error: unknown) => error);
    expect((failure as LockErrorRecord | undefined)?.code).toBe(code);
    vi.useRealTimers();
  });

  it('reports a lost connection, but not one that was closed', async () => {
    const lost: string[] = [];
    TestBed.inject(EventsService).subscribe('_ble_disconnection', ({ mac_id }) =>
      lost.push(mac_id),
    );
    await ble.establishConnection(mac);
    // Forgets the connection before closing it, so the phone's later callback publishes nothing.
    await ble.disconnectToDevice(mac);
    peripheral.disconnect();
    expect(lost).toEqual([]);
    await ble.establishConnection(mac);
    peripheral.disconnect();
    // A repeated callback must not report the same loss twice.
    peripheral.disconnect();
    expect(lost).toEqual([mac]);
  });
});
