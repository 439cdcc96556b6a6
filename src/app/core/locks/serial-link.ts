import { inject } from '@angular/core';
import {
  Advertisement,
  Bluetooth,
  Characteristic,
  CharacteristicId,
} from '../../platform/bluetooth/bluetooth';
import { Phone } from '../../platform/phone/phone';
import { isRecord } from '../transport/device-report';
import { answerTimeoutMs } from '../dialogs/answer-expiry';
import { confirmDialog } from '../dialogs/confirm-dialog';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { deviceIDToMacID } from '../utils/devices';
import { jsonOrText } from '../model/http-error';
import { LockErrorRecord } from '../model/lock';
import { LockFailureCode, lockFailures } from './lock-failures';

const bluetoothOffError = new Error('Enable Bluetooth');
/** Bluetooth is on, but the user has taken too long for a command to follow. */
export const enabledTooLateError = new Error('BLEService.sessionTimeoutTryAgain');
const scanMs = 2000;
/** Callers wait for a connection about as long as all scans take. */
const maxScans = 5;

/** One line from the device; undefined if it is no JSON object. */
export type LockMessage = Record<string, unknown> | undefined;

/**
 * Bluetooth connection to this brand's locks and to new devices, which exchange lines of JSON. Only one
 * device at a time can be used.
 */
export class SerialLink {
  private readonly ask = confirmDialog();
  private readonly bluetooth = inject(Bluetooth);
  private readonly events = inject(EventsService);
  protected readonly phone = inject(Phone);
  private readonly say = inject(Say);

  /** The characteristic for messages, by the peripheral's id. */
  private readonly serialCharacteristics = new Map<string, CharacteristicId>();
  private readonly connected = new Set<string>();
  private switchingOn: Promise<void> | undefined;
  /** The latest connection or attempt, until it is released. */
  private lastConnection: { mac_id: string } | undefined;
  private buffer = '';
  private messageHandler: (message: LockMessage) => void = () => undefined;

  /** Does not ask the user to switch it on. */
  isBluetoothOn = () => this.bluetooth.isEnabled();

  /**
   * Asks the user to switch Bluetooth on if necessary. Rejects when it stays off, after telling them what
   * to do, or when the answer comes too late. `command` is the translated name of what will follow.
   */
  checkBluetoothAvailability(command?: string): Promise<void> {
    this.switchingOn ??= this.switchOn(command).finally(() => (this.switchingOn = undefined));
    return this.switchingOn;
  }

  /** Always with a time limit: a command may wait for a question that was asked for another reason. */
  private async switchOn(command?: string) {
    if (await this.bluetooth.isEnabled()) return;
    const isConfirmed = await this.ask({
      head: 'BLEService.bluetoothIsDisabledEnable',
      text: 'BLEService.enableBluetoothConfimation',
      ok: 'BLEService.enable',
      expires: true,
      command,
    });
    // The phone asks, too, and the application may be paused meanwhile.
    const askedMs = Date.now();
    const isOn =
      isConfirmed &&
      (await this.bluetooth.enable().then(
        () => true,
        () => false,
      ));
    if (isOn && Date.now() - askedMs < answerTimeoutMs) return;
    if (isOn) throw enabledTooLateError;
    this.say.alert(
      isConfirmed ? 'BLEService.couldNotEnableBluetooth' : 'BLEService.enableBluetooth',
      'BLEService.goToSettingsEnableBluetooth',
    );
    throw bluetoothOffError;
  }

  /** As `checkBluetoothAvailability`, but rejects with a `LockErrorRecord`. */
  async requireBluetooth(command?: string) {
    await this.checkBluetoothAvailability(command).catch((error: Error) => {
      if (error === enabledTooLateError) throw this.failure('E106');
      const failure = this.failure('E105');
      throw error === bluetoothOffError
        ? failure
        : { ...failure, message: this.say.translate(error.message) };
    });
  }

  /**
   * Use the returned `mac_id` for all further calls. Rejects with a `LockErrorRecord`, and has no timeout
   * of its own.
   */
  async establishConnection(mac: string): Promise<{ mac_id: string }> {
    const connection = { mac_id: mac };
    this.lastConnection = connection;
    await this.requireBluetooth();
    const fail = (error: unknown) => {
      console.info('The Bluetooth connection failed', error);
      throw this.failure('E104');
    };

    if (!mac) throw this.failure('E104');
    const mac_id = this.phone.kind === 'ios' ? await this.findPeripheral(mac).catch(fail) : mac;
    connection.mac_id = mac_id;
    await this.disconnectToDevice(mac_id).catch((error: unknown) =>
      console.info('The previous connection could not be closed', error),
    );
    if (connection !== this.lastConnection) return fail('It was released meanwhile');
    const characteristics = await this.bluetooth
      .connect(mac_id, () => this.onDisconnected(mac_id))
      .catch(fail);
    this.connected.add(mac_id);
    // Messages do not fit into packets of the default size; some phones refuse, but work all the same.
    await this.bluetooth.requestMtu(mac_id, 512).catch(() => undefined);
    if (!characteristics.length) throw this.failure('E103');
    const serial = characteristics.find(isSerialCharacteristic);
    if (!serial) throw this.failure('E102');
    this.serialCharacteristics.set(mac_id, serial);
    this.buffer = '';
    await this.bluetooth
      .subscribe(mac_id, serial, (bytes) => this.onBytes(bytes))
      .catch(() => {
        throw this.failure('E101');
      });
    return { mac_id };
  }

  /** Closes the latest connection or cancels the attempt: a device serves only one phone at a time. */
  async release(): Promise<void> {
    const { lastConnection } = this;
    this.lastConnection = undefined;
    if (lastConnection)
      await this.disconnectToDevice(lastConnection.mac_id).catch((error: unknown) =>
        console.info('The connection could not be closed', error),
      );
  }

  disconnectToDevice(mac_id: string): Promise<void> {
    this.connected.delete(mac_id);
    return this.bluetooth.disconnect(mac_id);
  }

  /** Gets the secret of a new device with the cloud's command. Rejects with a `LockErrorRecord`. */
  getCS = (mac_id: string, command: string): Promise<string> =>
    this.exchange(mac_id, command, 'E203', (message, { done, fail }) => {
      if (typeof message?.cs === 'string' && message.cs) done(message.cs);
      else if (message) fail('E901');
    });

  /**
   * Writes a line, and passes the device's messages to `onMessage` until it calls `done` or `fail`.
   * `writeFailed` is the code for an error while writing. There is no timeout.
   */
  protected exchange<Answer>(
    mac_id: string,
    line: string,
    writeFailed: LockFailureCode,
    onMessage: (
      message: LockMessage,
      result: { done: (answer: Answer) => void; fail: (code: LockFailureCode) => void },
    ) => void,
  ): Promise<Answer> {
    return new Promise((done, reject) => {
      const fail = (code: LockFailureCode) => reject(this.failure(code));
      this.messageHandler = (message) => onMessage(message, { done, fail });
      this.writeLine(line, mac_id).catch(() => fail(writeFailed));
    });
  }

  private async writeLine(text: string, mac_id: string) {
    const serial = this.serialCharacteristics.get(mac_id);
    if (!serial) throw new Error('Not connected');
    const bytes = Uint8Array.from(text.replace(/\n?$/, '\n'), (letter) => letter.charCodeAt(0));
    await this.bluetooth.write(mac_id, serial, bytes);
  }

  private onBytes(bytes: Uint8Array) {
    this.buffer += String.fromCharCode(...bytes);
    const lines = this.buffer.split('\n');
    this.buffer = lines.pop()!;
    for (const line of lines) if (line) this.onMessage(parseMessage(line));
  }

  protected onMessage(message: LockMessage) {
    this.messageHandler(message);
  }

  private onDisconnected(mac_id: string) {
    if (this.connected.delete(mac_id)) this.events.publish('_ble_disconnection', { mac_id });
  }

  /** iPhones hide hardware addresses, so the devices advertise their own. */
  private async findPeripheral(mac: string): Promise<string> {
    for (let scan = 1; scan <= maxScans; scan++) {
      const { promise, resolve } = Promise.withResolvers<string | undefined>();
      const onFound = (peripheral: Advertisement) => {
        if (macOf(peripheral) === mac) resolve(peripheral.id);
      };
      this.bluetooth.scan(scanMs, onFound).then(
        () => resolve(undefined),
        () => resolve(undefined),
      );
      const id = await promise;
      if (id) return id;
    }
    throw new Error('The device was not found');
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

/** The data begins with two bytes for the company, followed by the address. */
const macOf = ({ manufacturerData = new Uint8Array() }: Advertisement) =>
  deviceIDToMacID(
    Array.from(manufacturerData.subarray(2), (byte) => byte.toString(16).padStart(2, '0')).join(''),
  );

function parseMessage(line: string): LockMessage {
  const message = jsonOrText(line);
  if (isRecord(message)) return message;
  console.info('A Bluetooth device sent a line that is no JSON object');
  return undefined;
}
