/** One value of a peripheral, such as a serial line, and what can be done with it: "Notify", "WriteWithoutResponse" ... */
export interface Characteristic {
  service: string;
  characteristic: string;
  properties: string[];
}
export type CharacteristicId = Pick<Characteristic, 'service' | 'characteristic'>;

/** What a peripheral tells of itself to everybody. */
export interface Advertisement {
  id: string;
  /** The company's number, in two bytes, and whatever the company likes. */
  manufacturerData?: Uint8Array;
}

/**
 * The phone as the centre of Bluetooth Low Energy peripherals. They are known by their hardware
 * address, on iOS by an id that only this phone has for them and that a scan tells.
 */
export abstract class Bluetooth {
  abstract isEnabled(): Promise<boolean>;
  /** Has the phone switch Bluetooth on; rejects when it stays off. */
  abstract enable(): Promise<void>;
  /** Tells of each peripheral that is heard, and resolves when the time is over. */
  abstract scan(ms: number, onFound: (peripheral: Advertisement) => void): Promise<void>;
  /** Answers what the peripheral offers. `dropped` follows when the link ends, unless by `disconnect`. */
  abstract connect(id: string, onDisconnected: () => void): Promise<Characteristic[]>;
  /** Also ends an attempt to connect. */
  abstract disconnect(id: string): Promise<void>;
  /** Asks for packets of so many bytes, and resolves when they can be used. */
  abstract requestMtu(id: string, bytes: number): Promise<void>;
  /** Hears what the peripheral says there, until the link ends. */
  abstract subscribe(
    id: string,
    target: CharacteristicId,
    onValue: (bytes: Uint8Array) => void,
  ): Promise<void>;
  /** Resolves when the phone has taken the bytes; the peripheral does not answer. */
  abstract write(id: string, target: CharacteristicId, bytes: Uint8Array): Promise<void>;
}
