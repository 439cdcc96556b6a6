import { inject } from '@angular/core';
import {
  Advertisement,
  Bluetooth,
  Characteristic,
  CharacteristicId,
} from '../../platform/bluetooth/bluetooth';
import { Phone } from '../../platform/phone/phone';
import { isRecord } from '../transport/device-report';
import { confirmDialog } from '../dialogs/confirm-dialog';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { deviceIDToMacID } from '../utils/devices';
import { jsonOrText } from '../model/http-error';
import { LockErrorRecord } from '../model/lock';
import { LockFailureCode, lockFailures } from './lock-failures';

const bluetoothOffError = new Error('Enable Bluetooth');
const scanMs = 2000;
/** Together they last as long as anybody waits for a connection. */
const maxScans = 5;

/** What a device may say in a line; a line that is no record is undefined. */
export type LockMessage = Record<string, unknown> | undefined;

/**
 * The way to the platform's own devices over Bluetooth: locks, and new devices. Both sides speak in
 * lines of text. One device is served at a time: whoever waits for a line hears it alone.
 */
export class SerialLink {
  private readonly ask = confirmDialog();
  private readonly bluetooth = inject(Bluetooth);
  private readonly events = inject(EventsService);
  protected readonly phone = inject(Phone);
  private readonly say = inject(Say);

  /** Where the line of each peripheral runs, by its id. */
  private readonly serialCharacteristics = new Map<string, CharacteristicId>();
  private readonly connected = new Set<string>();
  private switchingOn: Promise<void> | undefined;
  /** The last connection that was asked for, until somebody lets go of it. */
  private lastConnection: { mac_id: string } | undefined;
  private buffer = '';
  private messageHandler: (said: LockMessage) => void = () => undefined;

  /** Nobody is asked to switch it on. */
  isBluetoothOn = () => this.bluetooth.isEnabled();

  /** Resolves when Bluetooth is on, also when the user had it switched on; otherwise he knows what to do. */
  checkBluetoothAvailability(): Promise<void> {
    // Whoever tries again while Bluetooth is being switched on waits for the same.
    this.switchingOn ??= this.switchOn().finally(() => (this.switchingOn = undefined));
    return this.switchingOn;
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
    throw bluetoothOffError;
  }

  /** Resolves when Bluetooth is on, however long the user takes for that; rejects with a `LockErrorRecord`. */
  async requireBluetooth() {
    await this.checkBluetoothAvailability().catch((error: Error) => {
      const failure = this.failure('E105');
      throw error === bluetoothOffError
        ? failure
        : { ...failure, message: this.say.translate(error.message) };
    });
  }

  /**
   * Connects anew; rejects with a `LockErrorRecord`. From then on the device goes by the `mac_id` of
   * the answer. Nobody but the caller limits the time that this takes.
   */
  async establishConnection(mac: string): Promise<{ mac_id: string }> {
    const attempt = (this.lastConnection = { mac_id: mac });
    await this.requireBluetooth();
    const unreachable = (error: unknown) => {
      console.info('No Bluetooth connection', error);
      throw this.failure('E104');
    };

    if (!mac) throw this.failure('E104');
    const mac_id =
      this.phone.kind === 'ios' ? await this.findPeripheral(mac).catch(unreachable) : mac;
    attempt.mac_id = mac_id;
    await this.disconnectToDevice(mac_id).catch((error: unknown) =>
      console.info('The last connection stays', error),
    );
    if (attempt !== this.lastConnection) return unreachable('Nobody waits for it any more');
    const offered = await this.bluetooth
      .connect(mac_id, () => this.onDisconnected(mac_id))
      .catch(unreachable);
    this.connected.add(mac_id);
    // A message would not fit into one packet as they are at first; a phone that refuses may still manage.
    await this.bluetooth.requestMtu(mac_id, 512).catch(() => undefined);
    if (!offered.length) throw this.failure('E103');
    const line = offered.find(isSerialCharacteristic);
    if (!line) throw this.failure('E102');
    this.serialCharacteristics.set(mac_id, line);
    this.buffer = '';
    await this.bluetooth
      .subscribe(mac_id, line, (bytes) => this.onBytes(bytes))
      .catch(() => {
        throw this.failure('E101');
      });
    return { mac_id };
  }

  /** Ends the last connection, also one that is still being made: a device serves one phone at a time. */
  async release(): Promise<void> {
    const { lastConnection } = this;
    this.lastConnection = undefined;
    if (lastConnection)
      await this.disconnectToDevice(lastConnection.mac_id).catch((error: unknown) =>
        console.info('The connection stays', error),
      );
  }

  disconnectToDevice(mac_id: string): Promise<void> {
    this.connected.delete(mac_id);
    return this.bluetooth.disconnect(mac_id);
  }

  /** Asks a new device for its secret with the cloud's command; rejects with a `LockErrorRecord`. */
  getCS = (mac_id: string, command: string): Promise<string> =>
    this.exchange(mac_id, command, 'E203', (said, { done, fail }) => {
      if (typeof said?.cs === 'string' && said.cs) done(said.cs);
      else if (said) fail('E901');
    });

  /**
   * Writes a line and hears what the device says until that settles the matter; `refused` is the code
   * for a phone that does not take the line. Nobody but the caller limits the time that this takes.
   */
  protected exchange<Answer>(
    mac_id: string,
    line: string,
    refused: LockFailureCode,
    hear: (
      said: LockMessage,
      settle: { done: (answer: Answer) => void; fail: (code: LockFailureCode) => void },
    ) => void,
  ): Promise<Answer> {
    return new Promise((done, reject) => {
      const fail = (code: LockFailureCode) => reject(this.failure(code));
      this.messageHandler = (said) => hear(said, { done, fail });
      this.writeOnSerial(line, mac_id).catch(() => fail(refused));
    });
  }

  private async writeOnSerial(text: string, mac_id: string) {
    const line = this.serialCharacteristics.get(mac_id);
    if (!line) throw new Error('Not connected');
    const bytes = Uint8Array.from(text.replace(/\n?$/, '\n'), (letter) => letter.charCodeAt(0));
    await this.bluetooth.write(mac_id, line, bytes);
  }

  private onBytes(bytes: Uint8Array) {
    this.buffer += String.fromCharCode(...bytes);
    const lines = this.buffer.split('\n');
    this.buffer = lines.pop()!;
    for (const line of lines) if (line) this.onMessage(parseMessage(line));
  }

  /** Each line comes here first. */
  protected onMessage(said: LockMessage) {
    this.messageHandler(said);
  }

  private onDisconnected(mac_id: string) {
    if (this.connected.delete(mac_id)) this.events.publish('_ble_disconnection', { mac_id });
  }

  /** iPhones hide hardware addresses, so the devices tell their own. */
  private async findPeripheral(mac: string): Promise<string> {
    for (let scan = 1; scan <= maxScans; scan++) {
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

  failure(code: LockFailureCode): LockErrorRecord {
    const [head, message] = lockFailures[code].map((key) => this.say.translate(key)) as [
      string,
      string,
    ];
    return { head, message, code };
  }
}

const isSerialCharacteristic = ({ properties }: Characteristic) =>
  properties.includes('Notify') && properties.includes('WriteWithoutResponse');

/** The address follows the two bytes that tell the company. */
const macOf = ({ manufacturerData = new Uint8Array() }: Advertisement) =>
  deviceIDToMacID(
    Array.from(manufacturerData.subarray(2), (byte) => byte.toString(16).padStart(2, '0')).join(''),
  );

function parseMessage(line: string): LockMessage {
  const said = jsonOrText(line);
  if (isRecord(said)) return said;
  console.info('A device said something that is no record');
  return undefined;
}
