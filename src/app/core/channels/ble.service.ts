import { inject, Service } from '@angular/core';
import {
  Advertisement,
  Bluetooth,
  Characteristic,
  Place,
} from '../../platform/bluetooth/bluetooth';
import { Phone } from '../../platform/phone/phone';
import { askFirst } from '../dialogs/confirm-then';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { deviceIDToMacID } from '../help/devices';

/** Why a device could not be reached or did not do as told, in the user's language. */
export interface LockErrorRecord {
  head: string;
  message: string;
  code: string;
}

const isOff = new Error('Enable Bluetooth');
const lineFeed = 10;
const scanMs = 2000;
/** Together they last as long as anybody waits for a connection. */
const scans = 5;

/**
 * The platform's own devices over Bluetooth: locks, their dongles, and new devices. Both sides speak
 * in lines of text. One device is served at a time: whoever waits for a line hears it alone.
 */
@Service()
export class BLEService {
  private readonly ask = askFirst();
  private readonly bluetooth = inject(Bluetooth);
  private readonly events = inject(EventsService);
  private readonly phone = inject(Phone);
  private readonly say = inject(Say);

  /** Where the line of each peripheral runs, by its id. */
  private readonly lines = new Map<string, Place>();
  private readonly connected = new Set<string>();
  private checking: Promise<void> | undefined;
  private buffer = '';
  private hear: (line: string) => void = () => undefined;

  /** Resolves when Bluetooth is on, also when the user had it switched on; otherwise he knows what to do. */
  checkBluetoothAvailability(): Promise<void> {
    // Whoever tries again while Bluetooth is being switched on waits for the same.
    this.checking ??= this.switchOn().finally(() => (this.checking = undefined));
    return this.checking;
  }

  private async switchOn() {
    if (await this.bluetooth.isEnabled()) return;
    const answer = { agreed: false };
    await this.ask(
      {
        head: 'BLEService.bluetoothIsDisabledEnable',
        text: 'BLEService.enableBluetoothConfimation',
        ok: 'BLEService.enable',
      },
      () => (answer.agreed = true),
    );
    const isOn =
      answer.agreed &&
      (await this.bluetooth.enable().then(
        () => true,
        () => false,
      ));
    if (isOn) return;
    this.say.alert(
      answer.agreed ? 'BLEService.couldNotEnableBluetooth' : 'BLEService.enableBluetooth',
      'BLEService.goToSettingsEnableBluetooth',
    );
    throw isOff;
  }

  /**
   * Connects anew; rejects with a `LockErrorRecord`. From then on the device goes by the `mac_id` of
   * the answer. Nobody but the caller limits the time that this takes.
   */
  async establishConnection(mac: string): Promise<{ mac_id: string }> {
    await this.checkBluetoothAvailability().catch((error: Error) => {
      const text = error === isOff ? 'BLEService.goToSettingsEnableBluetooth' : error.message;
      return this.fail('E105', 'BLEService.couldNotEnableBluetooth', text);
    });
    const cannotConnect = (code: string, message = 'BLEService.makeSureLockIsNearby') =>
      this.fail(code, 'BLEService.unableToConnectToLock', message);
    const unreachable = (error: unknown) => {
      console.info('No Bluetooth connection', error);
      return cannotConnect('E104', 'BLEService.pleaseTryAgain');
    };

    if (!mac) return cannotConnect('E104');
    const mac_id = this.phone.kind === 'ios' ? await this.find(mac).catch(unreachable) : mac;
    await this.disconnectToDevice(mac_id).catch((error: unknown) =>
      console.info('The last connection stays', error),
    );
    const offered = await this.bluetooth
      .connect(mac_id, () => this.dropped(mac_id))
      .catch(unreachable);
    this.connected.add(mac_id);
    if (!offered.length) return cannotConnect('E103');
    const line = offered.find(isLine);
    if (!line) return cannotConnect('E102');
    this.lines.set(mac_id, line);
    this.buffer = '';
    await this.bluetooth
      .listen(mac_id, line, (bytes) => this.take(bytes))
      .catch(() => cannotConnect('E101'));
    return { mac_id };
  }

  disconnectToDevice(mac_id: string): Promise<void> {
    this.connected.delete(mac_id);
    return this.bluetooth.disconnect(mac_id);
  }

  /** Asks a new device for its secret with the cloud's command; rejects with a `LockErrorRecord`. */
  getCS(mac_id: string, command: string): Promise<string> {
    return new Promise((resolve, reject) => {
      const unknown = 'BLEService.unknownErrorTryAgain';
      this.hear = (line) => {
        const answer = recordIn(line);
        if (typeof answer?.cs === 'string' && answer.cs) resolve(answer.cs);
        else if (answer) reject(this.failure('E901', 'common.error', unknown));
      };
      const [head, text] = ['BLEService.unableToCommunicate', 'BLEService.checkYourBluetooth'];
      this.writeOnSerial(command, mac_id).catch(() => reject(this.failure('E203', head, text)));
    });
  }

  private async writeOnSerial(text: string, mac_id: string) {
    const line = this.lines.get(mac_id);
    if (!line) throw new Error('Not connected');
    const bytes = Uint8Array.from(text.replace(/\n?$/, '\n'), (letter) => letter.charCodeAt(0));
    await this.bluetooth.write(mac_id, line, bytes);
  }

  /** What follows the end of a line in the same notification belongs to no line. */
  private take(bytes: Uint8Array) {
    const end = bytes.indexOf(lineFeed);
    this.buffer += String.fromCharCode(...(end < 0 ? bytes : bytes.subarray(0, end)));
    if (end < 0) return;
    const line = this.buffer;
    this.buffer = '';
    this.hear(line);
  }

  private dropped(mac_id: string) {
    if (this.connected.delete(mac_id)) this.events.publish('_ble_disconnection', { mac_id });
  }

  /** iPhones hide hardware addresses, so the devices tell their own. */
  private async find(mac: string): Promise<string> {
    for (let scan = 1; scan <= scans; scan++) {
      const { promise, resolve } = Promise.withResolvers<string | undefined>();
      const found = (peripheral: Advertisement) => {
        if (macOf(peripheral) === mac) resolve(peripheral.id);
      };
      this.bluetooth.scan(scanMs, found).then(
        () => resolve(undefined),
        () => resolve(undefined),
      );
      const id = await promise;
      if (id) return id;
    }
    throw new Error('Not found');
  }

  private failure = (code: string, head: string, message: string): LockErrorRecord => ({
    head: this.say.text(head),
    message: this.say.text(message),
    code,
  });

  private fail(...failure: [code: string, head: string, message: string]): never {
    throw this.failure(...failure);
  }
}

const isLine = ({ properties }: Characteristic) =>
  properties.includes('Notify') && properties.includes('WriteWithoutResponse');

/** The address follows the two bytes that tell the company. */
const macOf = ({ manufacturerData = new Uint8Array() }: Advertisement) =>
  deviceIDToMacID(
    Array.from(manufacturerData.subarray(2), (byte) => byte.toString(16).padStart(2, '0')).join(''),
  );

function recordIn(line: string): Record<string, unknown> | undefined {
  try {
    return (JSON.parse(line) as Record<string, unknown> | null) ?? undefined;
  } catch {
    console.info('A device said something that is no record');
    return undefined;
  }
}
