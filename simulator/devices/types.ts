/** How the cloud describes the device types that it knows (`connectivity_type`: 1 Wi-Fi, 2 GSM, 3 both, 4 Bluetooth). */
export interface DeviceType {
  identifier: string;
  alias_name: string;
  connectivity_type: number;
  switch_struct: string[];
  sensors_capability: Record<string, boolean>;
  switch_attribute_struct?: {
    rgb_channel: boolean;
    white_channel: boolean;
    www_channel: boolean;
  }[];
  reports_power: boolean;
  /** Whether it can be reached on the home network. */
  on_wifi: boolean;
  /** Whether sensors can be plugged into it. */
  can_have_modular_sensors: boolean;
  /** How a new device proves whose it is: 1 by its secret, 2 by its PIN, 3 by both. */
  auth_type: number;
  /** 1: the outside lock platform, 2: the outside camera platform. */
  third_party_device_type: number;
  /** 0: it may stay outside the rooms. */
  is_stable: number;
  room_not_valid: number;
  wifi_exp: string;
  subscription_topic: string;
  publish_topic: string;
  base_device_type: {
    smart_config_support: number;
    reset_pattern: {
      factoryset_pattern: number;
      factoryset_pattern_meta: { count: number; smart_config_indicator_count: number };
      after_factoryset_pattern: number;
      after_factoryset_pattern_smart_config: number;
    };
  };
}

const type = (
  identifier: string,
  alias_name: string,
  switch_struct: string[] = [],
  more: Partial<DeviceType> = {},
): DeviceType => {
  const { connectivity_type = 1, third_party_device_type = 0 } = more;
  const on_wifi = third_party_device_type === 0 && connectivity_type % 2 === 1;
  return {
    identifier,
    alias_name,
    connectivity_type,
    switch_struct,
    sensors_capability: {},
    reports_power: false,
    on_wifi,
    can_have_modular_sensors: false,
    auth_type: 1,
    third_party_device_type,
    is_stable: 0,
    room_not_valid: 0,
    wifi_exp: 'DEBROM-',
    subscription_topic: '',
    publish_topic: '',
    base_device_type: {
      // The first generation is configured on its own access point only.
      smart_config_support: on_wifi && !identifier.startsWith('WUBO_') ? 1 : 0,
      reset_pattern: {
        factoryset_pattern: 2,
        factoryset_pattern_meta: { count: 7, smart_config_indicator_count: 3 },
        after_factoryset_pattern: 2,
        after_factoryset_pattern_smart_config: 2,
      },
    },
    ...more,
  };
};

const toggles = (count: number) => Array<string>(count).fill('toggle');
const power = { reports_power: true };
const capable = (of: string) => ({
  sensors_capability: Object.fromEntries(of.split(' ').map((sensor) => [sensor, true])),
});
const bluetooth = { connectivity_type: 4 };
const lockPlatform = { third_party_device_type: 1 };
const cameraPlatform = { third_party_device_type: 2 };
const light = (...channels: ('rgb_channel' | 'white_channel' | 'www_channel')[]) => ({
  switch_attribute_struct: [
    {
      rgb_channel: channels.includes('rgb_channel'),
      white_channel: channels.includes('white_channel'),
      www_channel: channels.includes('www_channel'),
    },
  ],
});
const motor = {
  connectivity_type: 2,
  auth_type: 2,
  // Its modem link is costly: it speaks on topics of its own instead of the home's.
  subscription_topic: 'WU/DEVICE_ID/report',
  publish_topic: 'WU/DEVICE_ID/ask',
};

export const deviceTypes: DeviceType[] = [
  type('WUBO_QIR', 'Infrared Blaster', [], capable('IR')),
  type('WUBO_QIR_P', 'Infrared Blaster Plus', [], capable('IR')),
  type('IR_BLASTER_P', 'Infrared Blaster Pro', [], capable('IR')),
  type('WUBO_HEAVY_PLUG', 'Heavy Plug', toggles(1), power),
  type('WUBO_3_NODE', 'Board of Three', toggles(3), power),
  type('WUBO_4_NODE', 'Board of Four', [...toggles(3), 'regulator'], power),
  type('WUBO_5_NODE', 'Board of Five', [...toggles(4), 'regulator'], power),
  type('TRAVEL_ADAPTER', 'Travel Adapter', toggles(1)),
  type('SMART_TA', 'Travel Adapter 2', toggles(1), power),
  type('SW_1_REL', 'One Switch', toggles(1)),
  type('SW_1_REL_N', 'One Switch with Neutral', toggles(1)),
  type('SW_1_HEAVY', 'One Heavy Switch', toggles(1), power),
  type('QUEX_1_US', 'One Switch US', toggles(1)),
  type('SW_2_REL', 'Two Switches', toggles(2)),
  type('SW_2_REL_L', 'Two Switches without Neutral', toggles(2)),
  type('SW_1_PLUS_1', 'Switch and Dimmer', ['toggle', 'regulator']),
  type('SW_3_REL', 'Three Switches', toggles(3), power),
  type('TOUCH_1_NODE', 'Touch Panel 1', toggles(1)),
  type('TOUCH_2_NODE', 'Touch Panel 2', toggles(2)),
  type('TOUCH_3_NODE', 'Touch Panel 3', toggles(3)),
  type('TOUCH_4_NODE', 'Touch Panel 4', toggles(4)),
  type('TOUCH_DIMMER', 'Touch Dimmer', ['toggle', 'regulator']),
  type('TOUCH_CURT', 'Touch Curtain'),
  type('CURTAIN_DRIVER', 'Curtain'),
  type('CHROMA', 'Colour Light', ['color'], light('rgb_channel', 'white_channel', 'www_channel')),
  type('COLORS_BULB', 'Colour Bulb', ['color'], light('rgb_channel', 'white_channel')),
  type('WUBO_MOTOR', 'Pump Controller', ['dual'], motor),
  type('SMART_MOTOR', 'Motor Controller', ['dual'], motor),
  type('SENSOR_HUB', 'Sensor Hub', [], {
    ...capable('temp hum mot lux gas dust temperature light'),
    can_have_modular_sensors: true,
  }),
  type('DOOR_SENSOR', 'Door Sensor', [], capable('door bat')),
  type('THERMOSTAT', 'Thermostat'),
  type('DOOR_BELL', 'Door Bell'),
  type('WUBO_LOCK', 'Door Lock', [], bluetooth),
  type('SMART_LOCK', 'Door Lock 2', [], bluetooth),
  type('SMART_DONGLE', 'Lock Dongle'),
  type('SMART_LOCK_PRO', 'Door Lock Pro', [], { ...bluetooth, ...lockPlatform }),
  type('SMART_GATEWAY', 'Lock Gateway', [], lockPlatform),
  type('DOOR_BELL_PRO', 'Door Bell Pro', [], cameraPlatform),
  type('SMART_CAM', 'Camera', [], cameraPlatform),
];

export function typeOf(identifier: string): DeviceType {
  const found = deviceTypes.find((known) => known.identifier === identifier);
  if (!found) throw new Error(`No device type ${identifier}`);
  return found;
}
