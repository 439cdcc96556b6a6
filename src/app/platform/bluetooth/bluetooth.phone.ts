import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { BleClientInterface, ScanResult } from '@capacitor-community/bluetooth-le';
import { Advertisement, Bluetooth, CharacteristicId } from './bluetooth';

async function loadPlugin(): Promise<BleClientInterface> {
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
  private plugin: Promise<BleClientInterface> | undefined;
  /** The peripherals that somebody is or wants to be connected to. */
  private readonly wantedConnections = new Set<string>();
  private latestScan = {};

  /** Whoever refused may agree the next time. */
  private loadClient() {
    this.plugin ??= loadPlugin().catch((error: unknown) => {
      this.plugin = undefined;
      throw error;
    });
    return this.plugin;
  }

  isEnabled = async () => (await this.loadClient()).isEnabled();

  /** An iPhone leaves it to the user. */
  enable = async () => (await this.loadClient()).requestEnable();

  async scan(ms: number, onFound: (peripheral: Advertisement) => void) {
    const scan = (this.latestScan = {});
    const ble = await this.loadClient();
    // A phone refuses a second scan beside the first.
    await ble.stopLEScan();
    await ble.requestLEScan({}, (result) => onFound(toAdvertisement(result)));
    await new Promise((over) => setTimeout(over, ms));
    if (scan === this.latestScan) await ble.stopLEScan();
  }

  async connect(id: string, onDisconnected: () => void) {
    this.wantedConnections.add(id);
    const ble = await this.loadClient();
    try {
      await ble.connect(id, () => this.wantedConnections.delete(id) && onDisconnected());
    } catch (error) {
      // Ending what never began would take an Android phone five seconds.
      this.wantedConnections.delete(id);
      throw error;
    }
    // An iPhone carries on with an attempt that was ended.
    if (!this.wantedConnections.has(id)) {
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
    if (this.wantedConnections.delete(id)) await (await this.loadClient()).disconnect(id);
  }

  /** Connecting has brought the largest that both sides can. */
  requestMtu = () => Promise.resolve();

  async subscribe(id: string, target: CharacteristicId, onValue: (bytes: Uint8Array) => void) {
    const ble = await this.loadClient();
    await ble.startNotifications(id, target.service, target.characteristic, (value) =>
      onValue(toBytes(value)),
    );
  }

  async write(id: string, target: CharacteristicId, bytes: Uint8Array) {
    const ble = await this.loadClient();
    const value = new DataView(Uint8Array.from(bytes).buffer);
    await ble.writeWithoutResponse(id, target.service, target.characteristic, value);
  }
}

const toBytes = ({ buffer, byteOffset, byteLength }: DataView) =>
  new Uint8Array(buffer, byteOffset, byteLength);

/** The plugin tells the company's number apart from what follows it, which begins with it in the air. */
function toAdvertisement({ device, manufacturerData = {} }: ScanResult): Advertisement {
  const [firstEntry] = Object.entries(manufacturerData);
  if (!firstEntry) return { id: device.deviceId };
  const companyId = Number(firstEntry[0]);
  return {
    id: device.deviceId,
    manufacturerData: Uint8Array.of(companyId & 0xff, companyId >> 8, ...toBytes(firstEntry[1])),
  };
}
