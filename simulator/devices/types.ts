/** What most device types have in common. */
const common = {
  /** 1 Wi-Fi, 2 GSM, 3 both, 4 Bluetooth. */
  connectivity_type: 1,
  sensors_capability: {} as Record<string, boolean>,
  reports_power: false,
  /** Whether sensors can be plugged into it. */
  can_have_modular_sensors: false,
  /** How a new device proves whose it is: 1 by its secret, 2 by its PIN, 3 by both. */
  auth_type: 1,
  /** 1: the outside lock platform, 2: the outside camera platform. */
  third_party_device_type: 0,
  /** 0: it may stay outside the rooms. */
  is_stable: 0,
  room_not_valid: 0,
  wifi_exp: 'DEBROM-',
  subscription_topic: '',
  publish_topic: '',
};
const reset_pattern = {
  factoryset_pattern: 2,
  factoryset_pattern_meta: { count: 7, smart_config_indicator_count: 3 },
  after_factoryset_pattern: 2,
  after_factoryset_pattern_smart_config: 2,
};
type More = Partial<typeof common> & { switch_attribute_struct?: Record<string, boolean>[] };

/** How the cloud describes a type of device. */
function type(
  identifier: string,
  alias_name: string,
  switch_struct: string[] = [],
  more: More = {},
) {
  const { connectivity_type, third_party_device_type, ...others } = { ...common, ...more };
  const on_wifi = third_party_device_type === 0 && connectivity_type % 2 === 1;
  return {
    identifier,
    alias_name,
    switch_struct,
    connectivity_type,
    third_party_device_type,
    ...others,
    /** Whether it speaks on the home network, and through the broker. */
    on_wifi,
    on_broker: connectivity_type !== 4 && third_party_device_type !== 2,
    base_device_type: {
      // The first generation is configured on its own access point only.
      smart_config_support: on_wifi && !identifier.startsWith('WUBO_') ? 1 : 0,
      reset_pattern,
    },
  };
}
export type DeviceType = ReturnType<typeof type>;

const toggles = (count: number) => Array<string>(count).fill('toggle');
const power = { reports_power: true };
const capable = (of: string) => ({
  sensors_capability: Object.fromEntries(of.split(' ').map((sensor) => [sensor, true])),
});
const bluetooth = { connectivity_type: 4 };
const lockPlatform = { third_party_device_type: 1 };
const cameraPlatform = { third_party_device_type: 2 };
const light = (www_channel: boolean) => ({
  switch_attribute_struct: [{ rgb_channel: true, white_channel: true, www_channel }],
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
  type('CHROMA', 'Colour Light', ['color'], light(true)),
  type('COLORS_BULB', 'Colour Bulb', ['color'], light(false)),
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
