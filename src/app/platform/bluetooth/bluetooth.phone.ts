import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { BleClientInterface, ScanResult } from '@capacitor-community/bluetooth-le';
import { Advertisement, Bluetooth, CharacteristicId } from './bluetooth';

async function loadPlugin(): Promise<BleClientInterface> {
  const { BleClient } = await import('@capacitor-community/bluetooth-le');
  // The plugin's queue would block `disconnect` during a connection attempt.
  BleClient.disableQueue();
  // Scans are not used for location, so Android need not ask for that permission.
  const isAndroid = Capacitor.getPlatform() === 'android';
  const options = isAndroid ? { androidNeverForLocation: true } : undefined;
  await BleClient.initialize(options).catch((error: Error) => {
    throw /permission denied/i.test(error.message) ? new Error('BLEService.notAllowed') : error;
  });
  return BleClient;
}

/** The first use asks the user for permission. */
@Service()
export class PhoneBluetooth implements Bluetooth {
  private plugin: Promise<BleClientInterface> | undefined;
  /** Peripherals that are connected or being connected. */
  private readonly wantedConnections = new Set<string>();
  private latestScan = {};

  /** Tries again after a failure, as the user may grant the permission later. */
  private loadClient() {
    this.plugin ??= loadPlugin().catch((error: unknown) => {
      this.plugin = undefined;
      throw error;
    });
    return this.plugin;
  }

  isEnabled = async () => (await this.loadClient()).isEnabled();

  /** Not supported by iOS, where the user has to do it. */
  enable = async () => (await this.loadClient()).requestEnable();

  async scan(ms: number, onFound: (peripheral: Advertisement) => void) {
    const scan = (this.latestScan = {});
    const ble = await this.loadClient();
    // A second scan beside the first would be rejected.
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
      // On Android, disconnecting a peripheral that was never connected takes five seconds.
      this.wantedConnections.delete(id);
      throw error;
    }
    // iOS completes a connection attempt even if it was cancelled.
    if (!this.wantedConnections.has(id)) {
      await ble.disconnect(id);
      throw new Error('The connection attempt was cancelled');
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

  /** Nothing to do: the plugin requests the largest MTU when it connects. */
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

/**
 * The plugin separates the company id from the data that follows it. Joins them again as they were
 * sent.
 */
function toAdvertisement({ device, manufacturerData = {} }: ScanResult): Advertisement {
  const [firstEntry] = Object.entries(manufacturerData);
  if (!firstEntry) return { id: device.deviceId };
  const companyId = Number(firstEntry[0]);
  return {
    id: device.deviceId,
    manufacturerData: Uint8Array.of(companyId & 0xff, companyId >> 8, ...toBytes(firstEntry[1])),
  };
}
