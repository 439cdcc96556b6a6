/** The settings that a device holds, as far as the cloud knows them. */
export interface DeviceConfig {
  /** How many networks it can keep. */
  maxNetworks?: number | string;
  ssid0?: string;
  /** The networks that it keeps; old devices have a single record. */
  wifi?: { ssid: string }[] | { ssid: string };
  /** The one that it is connected to. */
  network?: string;
  version?: string;
  /** What is plugged into its slots. */
  sns?: Record<string, unknown>;
}

/** By the names of the features. */
export type SupportedFeatures = Record<
  string,
  { supported?: boolean; data?: { isEnabled?: boolean; value?: number | string } } | undefined
>;

export interface Sensor {
  name: string;
  type: number | string;
  presence_settings_name: string;
  /** What the device is told besides when this sensor is plugged in. */
  mandate_settings?: { name: string; value: unknown }[];
}

/** What the slots of a device take, in their order, and the templates of their settings' keys. */
export interface SensorSettings {
  supported_sensors?: { slot_name: string; sensors?: Sensor[] }[];
  all_settings?: Record<string, string>;
}
