import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { BleClientInterface, ScanResult } from '@capacitor-community/bluetooth-le';
import { Advertisement, Bluetooth, Place } from './bluetooth';

async function start(): Promise<BleClientInterface> {
  const { BleClient } = await import('@capacitor-community/bluetooth-le');
  // In its queue an attempt to connect could not be ended.
  BleClient.disableQueue();
  // Nothing here tells where the phone is, so Android need not ask the user for his place.
  const isAndroid = Capacitor.getPlatform() === 'android';
  const options = isAndroid ? { androidNeverForLocation: true } : undefined;
  await BleClient.initialize(options).catch((error: Error) => {
    throw /permission denied/i.test(error.message) ? new Error('BLEService.notAllowed') : error;
  });
  return BleClient;
}

/** The first use has the phone ask the user whether he allows it. */
@Service()
export class PhoneBluetooth implements Bluetooth {
  private started: Promise<BleClientInterface> | undefined;
  /** The peripherals that somebody is or wants to be connected to. */
  private readonly links = new Set<string>();
  private latestScan = {};

  /** Whoever refused may agree the next time. */
  private client() {
    this.started ??= start().catch((error: unknown) => {
      this.started = undefined;
      throw error;
    });
    return this.started;
  }

  isEnabled = async () => (await this.client()).isEnabled();

  /** An iPhone leaves it to the user. */
  enable = async () => (await this.client()).requestEnable();

  async scan(ms: number, found: (peripheral: Advertisement) => void) {
    const scan = (this.latestScan = {});
    const ble = await this.client();
    // A phone refuses a second scan beside the first.
    await ble.stopLEScan();
    await ble.requestLEScan({}, (result) => found(advertisementOf(result)));
    await new Promise((over) => setTimeout(over, ms));
    if (scan === this.latestScan) await ble.stopLEScan();
  }

  async connect(id: string, dropped: () => void) {
    this.links.add(id);
    const ble = await this.client();
    try {
      await ble.connect(id, () => this.links.delete(id) && dropped());
    } catch (error) {
      // Ending what never began would take an Android phone five seconds.
      this.links.delete(id);
      throw error;
    }
    // An iPhone carries on with an attempt that was ended.
    if (!this.links.has(id)) {
      await ble.disconnect(id);
      throw new Error('The attempt to connect has ended');
    }
    const services = await ble.getServices(id);
    return services.flatMap(({ uuid: service, characteristics }) =>
      characteristics.map(({ uuid: characteristic, properties }) => ({
        service,
        characteristic,
        properties: Object.entries(properties)
          .filter(([, can]) => can)
          .map(([name]) => name[0]!.toUpperCase() + name.slice(1)),
      })),
    );
  }

  async disconnect(id: string) {
    if (this.links.delete(id)) await (await this.client()).disconnect(id);
  }

  /** Connecting has brought the largest that both sides can. */
  enlargePackets = () => Promise.resolve();

  async listen(id: string, at: Place, heard: (bytes: Uint8Array) => void) {
    const ble = await this.client();
    await ble.startNotifications(id, at.service, at.characteristic, (value) =>
      heard(bytesOf(value)),
    );
  }

  async write(id: string, at: Place, bytes: Uint8Array) {
    const ble = await this.client();
    const value = new DataView(Uint8Array.from(bytes).buffer);
    await ble.writeWithoutResponse(id, at.service, at.characteristic, value);
  }
}

const bytesOf = ({ buffer, byteOffset, byteLength }: DataView) =>
  new Uint8Array(buffer, byteOffset, byteLength);

/** The plugin tells the company's number apart from what follows it, which begins with it in the air. */
function advertisementOf({ device, manufacturerData = {} }: ScanResult): Advertisement {
  const [told] = Object.entries(manufacturerData);
  if (!told) return { id: device.deviceId };
  const company = Number(told[0]);
  return {
    id: device.deviceId,
    manufacturerData: Uint8Array.of(company & 0xff, company >> 8, ...bytesOf(told[1])),
  };
}
