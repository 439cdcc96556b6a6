/** A type of device; `identifier` is its code. */
export interface DeviceType {
  identifier: string;
  alias_name: string;
  /** One of `WUBO_DEVICE_CONNECTIVITY_TYPES`. */
  connectivity_type?: number;
  /** One of `WUBO_DEVICE_AUTH_TYPES`. */
  auth_type?: number;
  /** One of `THIRD_PARTY_DEVICE_TYPES`. */
  third_party_device_type?: number;
  /** 0: devices of this type can be without a room. */
  is_stable?: number | boolean;
  /** 1: devices of this type cannot have a room. */
  room_not_valid?: number;
  /** Prefix of the device's own Wi-Fi network, whose name ends with the device's id. */
  wifi_exp?: string;
  configuration_video?: string;
  configuration_video_first_time?: string;
  /** Templates of MQTT topics, separated by commas. */
  subscription_topic?: string;
  publish_topic?: string;
  /** The kind of each output. */
  switch_struct?: string[];
  base_device_type?: { smart_config_support?: number; reset_pattern?: ResetPattern };
}

export interface ResetPattern {
  /** One of `DEVICE_TYPE_RESET_PATTERN_TYPES`. */
  factoryset_pattern?: number;
  factoryset_pattern_meta?: { count?: number; smart_config_indicator_count?: number };
  /** One of `DEVICE_TYPE_AFTER_RESET_PATTERN_TYPES`. */
  after_factoryset_pattern_smart_config?: number;
}

/**
 * Whether a device can be registered. `status` 0: no; 1: yes; 2: it is already in this home; 3: it
 * is in another one.
 */
export interface DeviceExistsReply {
  status: number;
  message?: string;
  /** An encrypted challenge to which a Bluetooth device replies with its secret. */
  encrypted?: string;
  meta?: { device_Type?: DeviceType; userdevice?: { device_name?: string } };
}

/** A device that joined the Wi-Fi by broadcast. It proves its identity with the `hash`. */
export interface SmartConfigDevice {
  device_id: string;
  device_Type: DeviceType;
  wubo_device_id: string;
  hash: string;
  cs: string;
  configured: boolean;
}
