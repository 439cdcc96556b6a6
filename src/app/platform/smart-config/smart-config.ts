/** The network for new devices. The password is encoded as devices expect it. */
export interface BroadcastNetwork {
  ssid: string;
  bssid: string;
  password: string;
}

/** Sends Wi-Fi credentials to new devices by a broadcast that they receive without a connection. */
export abstract class SmartConfig {
  abstract readonly isAvailable: boolean;
  /**
   * Returns the hardware addresses of the devices that joined. `devices` is the expected number.
   */
  abstract start(network: BroadcastNetwork, devices: number): Promise<string[]>;
  abstract stop(): Promise<void>;
}
