/** A device's settings, as known to the cloud. */
export interface DeviceConfig {
  /** How many Wi-Fi networks it can store. */
  maxNetworks?: number | string;
  ssid0?: string;
  /** The stored Wi-Fi networks; a single object on old devices. */
  wifi?: { ssid: string }[] | { ssid: string };
  /** SSID of the connected network. */
  network?: string;
  version?: string;
  /** The sensors in its slots. */
  sns?: Record<string, unknown>;
}

/** By feature name. */
export type SupportedFeatures = Record<
  string,
  { supported?: boolean; data?: { isEnabled?: boolean; value?: number | string } } | undefined
>;

export interface Sensor {
  name: string;
  type: number | string;
  presence_settings_name: string;
  /** Settings to send in addition when this sensor is plugged in. */
  mandate_settings?: { name: string; value: unknown }[];
}

/** The sensors that each slot supports, and templates for the keys of their settings. */
export interface SensorSettings {
  supported_sensors?: { slot_name: string; sensors?: Sensor[] }[];
  all_settings?: Record<string, string>;
}
