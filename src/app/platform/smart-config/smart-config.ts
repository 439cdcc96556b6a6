/** What new devices are told of the network; the password in the form that they understand. */
export interface BroadcastNetwork {
  ssid: string;
  bssid: string;
  password: string;
}

/** Tells new devices around the phone their network, by a broadcast that they understand without having one. */
export abstract class SmartConfig {
  abstract readonly isAvailable: boolean;
  /** Answers the hardware addresses of the devices that have joined; so many are expected. */
  abstract start(network: BroadcastNetwork, devices: number): Promise<string[]>;
  abstract stop(): Promise<void>;
}
