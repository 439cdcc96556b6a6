/**
 * A GATT characteristic. `properties` lists what it supports, such as "Notify" or
 * "WriteWithoutResponse".
 */
export interface Characteristic {
  service: string;
  characteristic: string;
  properties: string[];
}
export type CharacteristicId = Pick<Characteristic, 'service' | 'characteristic'>;

/** Data that a peripheral broadcasts. */
export interface Advertisement {
  id: string;
  /** Two bytes of company id, followed by the manufacturer's own data. */
  manufacturerData?: Uint8Array;
}

/**
 * Bluetooth Low Energy in the central role. Peripherals are identified by their hardware address;
 * on iOS by an id that is found by a scan.
 */
export abstract class Bluetooth {
  abstract isEnabled(): Promise<boolean>;
  /** Switches Bluetooth on. Rejects if it stays off. */
  abstract enable(): Promise<void>;
  /** Reports each peripheral found and resolves after `ms`. */
  abstract scan(ms: number, onFound: (peripheral: Advertisement) => void): Promise<void>;
  /**
   * Returns the peripheral's characteristics. `onDisconnected` runs when the connection ends,
   * except by `disconnect`.
   */
  abstract connect(id: string, onDisconnected: () => void): Promise<Characteristic[]>;
  /** Also cancels a connection attempt. */
  abstract disconnect(id: string): Promise<void>;
  /** Requests a packet size in bytes. Resolves when it can be used. */
  abstract requestMtu(id: string, bytes: number): Promise<void>;
  /** Reports each value of the characteristic until the connection ends. */
  abstract subscribe(
    id: string,
    target: CharacteristicId,
    onValue: (bytes: Uint8Array) => void,
  ): Promise<void>;
  /** Resolves when the bytes have been sent. The peripheral does not confirm them. */
  abstract write(id: string, target: CharacteristicId, bytes: Uint8Array): Promise<void>;
}
