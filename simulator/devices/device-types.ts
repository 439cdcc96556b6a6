/*
 * Holds the catalogue of device types and the state in which a device of a given type starts. One
 * function builds the entries of the catalogue: it lays options over shared defaults and derives
 * from them how devices of the type can be reached. Small option objects are spread into one
 * another for traits that several types have in common. Looking up a type by an unknown identifier
 * throws, while the factory state of an unlisted one is simply empty. Looked-up types are shared
 * objects; factory states are fresh copies.
 */
import type { Device } from '../world.ts';

/** Default values of a device type. */
const defaults = {
  /** 1 Wi-Fi, 2 GSM, 3 both, 4 Bluetooth. */
  connectivity_type: 1,
  sensors_capability: {} as Record<string, boolean>,
  reports_power: false,
  /** Whether it has slots for sensors. */
  can_have_modular_sensors: false,
  /** What confirms a new device: 1 its secret, 2 its PIN, 3 both. */
  auth_type: 1,
  /** 1: the lock vendor, 2: the camera vendor. */
  third_party_device_type: 0,
  /** 1: the device needs no room. */
  is_stable: 0,
  room_not_valid: 0,
  wifi_exp: 'DEBROM-',
  subscription_topic: '',
  publish_topic: '',
};

/**
 * How a device is reset: 1 by turning its power off and on, 2 by its switch, 3 by a button held for
 * `count` seconds.
 */
const resetPattern = (factoryset_pattern: number, count: number, after: number) => ({
  factoryset_pattern,
  factoryset_pattern_meta: { count, smart_config_indicator_count: 3 },
  after_factoryset_pattern: after,
  /**
   * The device's sign after a reset: 1 none, 2 blinking indicator, 3 blinking light, 4 changing
   * colour.
   */
  after_factoryset_pattern_smart_config: after,
});
type TypeOptions = Partial<typeof defaults> & {
  switch_attribute_struct?: Record<string, boolean>[];
  reset_pattern?: ReturnType<typeof resetPattern>;
  on_broker?: boolean;
};

/** A device type as the cloud describes it. */
function type(
  identifier: string,
  alias_name: string,
  switch_struct: string[] = [],
  options: TypeOptions = {},
) {
  // Later spreads win, and the merge is shallow: an option replaces a default object as a whole.
  // The fallbacks here apply only where an option is absent, so the broker flag follows from the
  // connectivity unless a type sets it: 4 alone gives false, but QUEX_1_US passes true and keeps
  // it. `reset_pattern` is taken out of `others` so that it appears only under `base_device_type`.
  const {
    connectivity_type,
    third_party_device_type,
    reset_pattern = resetPattern(2, 7, 2),
    on_broker = connectivity_type !== 4 && third_party_device_type !== 2,
    ...others
  } = { ...defaults, ...options };
  // Types 1 and 3 are odd and include Wi-Fi; 2 and 4 are even and do not. A vendor's device is
  // excluded whatever its connectivity, so SMART_GATEWAY, with 1, is not on Wi-Fi but still on the
  // broker.
  const on_wifi = third_party_device_type === 0 && connectivity_type % 2 === 1;
  return {
    identifier,
    alias_name,
    switch_struct,
    connectivity_type,
    third_party_device_type,
    ...others,
    /** Whether devices of this type connect to LAN, the broker and Bluetooth. */
    on_wifi,
    on_broker,
    on_bluetooth: third_party_device_type === 1 || connectivity_type === 4,
    base_device_type: {
      // The first generation can only be set up on its access point.
      smart_config_support: on_wifi && !identifier.startsWith('WUBO_') ? 1 : 0,
      reset_pattern,
    },
  };
}
export type DeviceType = ReturnType<typeof type>;

const toggles = (count: number) => Array<string>(count).fill('toggle');
/**
 * Without this flag `updateEnergy` counts no joules and `updatePower` leaves the state alone.
 */
const power = { reports_power: true };
/**
 * Turns names separated by single spaces into flags: 'door bat' gives `{ door: true, bat: true }`.
 * The flag `IR` is what makes `sendSignals` accept a device as a blaster.
 */
const withSensors = (of: string) => ({
  sensors_capability: Object.fromEntries(of.split(' ').map((sensor) => [sensor, true])),
});
/**
 * With 4, `type` turns Wi-Fi and, unless overridden, the broker off, and Bluetooth on.
 */
const bluetooth = { connectivity_type: 4 };
/** Locks and gateways are listed outside the rooms. */
const roomless = { room_not_valid: 1 };
/**
 * The value 1 turns Bluetooth on in the type, yet `findBluetoothDevices` skips such devices, as it
 * does for any value but 0. The broker depends on the connectivity: on for SMART_GATEWAY, off for
 * the two locks that add `bluetooth`.
 */
const vendorLock = { ...roomless, third_party_device_type: 1 };
/**
 * With 2 and the default connectivity all three connection flags come out false.
 */
const vendorCamera = { third_party_device_type: 2 };
const resetByButton = { reset_pattern: resetPattern(3, 5, 2) };
const resetByPower = { reset_pattern: resetPattern(1, 5, 3) };
const gsm = { connectivity_type: 2 };
/** Portable devices belong to no room. */
const portable = { room_not_valid: 1, is_stable: 1 };
const light = (www_channel: boolean) => ({
  ...resetByPower,
  switch_attribute_struct: [{ rgb_channel: true, white_channel: true, www_channel }],
});
/**
 * The connectivity 2 keeps these types off Wi-Fi but on the broker, and a new device is confirmed
 * by its PIN instead of its secret.
 */
const motor = {
  ...power,
  connectivity_type: 2,
  auth_type: 2,
  // Mobile data is expensive: it uses topics of its own instead of the home's.
  subscription_topic: 'WU/DEVICE_ID/report',
  publish_topic: 'WU/DEVICE_ID/ask',
};

/**
 * An identifier may occur twice, and then the order matters: `getDeviceType('SMART_MCB')` finds
 * the entry with a SIM card, because it stands first. The other one is reached only by going
 * through the list.
 */
export const deviceTypes: DeviceType[] = [
  type('WUBO_QIR', 'Infrared Blaster', [], withSensors('IR')),
  type('WUBO_QIR_P', 'Infrared Blaster Plus', [], withSensors('IR')),
  type('IR_BLASTER_P', 'Infrared Blaster Pro', [], withSensors('IR')),
  type('WUBO_HEAVY_PLUG', 'Heavy Plug', toggles(1), power),
  type('WUBO_3_NODE', 'Board of Three', toggles(3), power),
  type('WUBO_4_NODE', 'Board of Four', [...toggles(3), 'regulator'], power),
  type('WUBO_5_NODE', 'Board of Five', [...toggles(4), 'regulator'], power),
  type('TRAVEL_ADAPTER', 'Travel Adapter', toggles(1), { ...resetByButton, ...portable }),
  type('SMART_TA', 'Travel Adapter 2', toggles(1), { ...power, ...resetByButton, ...portable }),
  type('SW_1_REL', 'One Switch', toggles(1)),
  type('SW_1_REL_N', 'One Switch with Neutral', toggles(1)),
  type('SW_1_HEAVY', 'One Heavy Switch', toggles(1), power),
  // It uses Bluetooth for the set-up only.
  type('QUEX_1_US', 'One Switch US', toggles(1), { ...bluetooth, on_broker: true }),
  type('SW_2_REL', 'Two Switches', toggles(2)),
  type('SW_2_REL_L', 'Two Switches without Neutral', toggles(2)),
  type('SW_1_PLUS_1', 'Switch and Dimmer', ['toggle', 'regulator']),
  type('SW_3_REL', 'Three Switches', toggles(3), power),
  type('SW_5_REL', 'Five Switches V2', toggles(5)),
  type('SW_3_NODE', 'New Board of Three v2', toggles(3), power),
  type('SW_4_NODE', 'New Board of Four v2', [...toggles(3), 'regulator'], power),
  type('SW_5_NODE', 'New Board of Five v2', [...toggles(3), 'regulator', 'regulator'], power),
  type('SW_DIM', 'Dimmer', ['regulator']),
  type('SW_3_DIM', 'Three Dimmers', ['regulator', 'regulator', 'regulator']),
  type('HEAVY_PLUG', 'New Heavy Plug v2', toggles(1), { ...power, ...resetByButton }),
  type('IR_BLASTER', 'Infrared Blaster 2', [], { ...withSensors('IR'), ...resetByButton }),
  type('TOUCH_1_NODE', 'Touch Panel 1', toggles(1), resetByButton),
  type('TOUCH_2_NODE', 'Touch Panel 2', toggles(2), resetByButton),
  type('TOUCH_3_NODE', 'Touch Panel 3', toggles(3), resetByButton),
  type('TOUCH_4_NODE', 'Touch Panel 4', toggles(4), resetByButton),
  type('TOUCH_PANEL', 'Touch Panel', toggles(6), resetByButton),
  type('TOUCH_DIMMER', 'Touch Dimmer', ['toggle', 'regulator'], resetByButton),
  type('TOUCH_DIM_F', 'Touch Fan Dimmer', ['regulator'], resetByButton),
  type('TOUCH_CURT', 'Touch Curtain', [], resetByButton),
  type('CURTAIN_DRIVER', 'Curtain', [], { reset_pattern: resetPattern(3, 5, 1) }),
  type('CHROMA', 'Colour Light', ['color'], light(true)),
  type('COLORS_BULB', 'Colour Bulb', ['color'], light(false)),
  type('LIGHT_2N1C', 'Two Lamps', ['regulator', 'regulator'], resetByPower),
  type('LIGHT_CCT', 'White Light', ['regulator'], { reset_pattern: resetPattern(1, 5, 4) }),
  type('WUBO_MOTOR', 'Pump Controller', ['dual'], { ...motor, is_stable: 1 }),
  type('SMART_MOTOR', 'Motor Controller', ['dual'], motor),
  type('VALVE_OPEN', 'Valve', ['dual'], motor),
  // One product with and without a SIM card.
  type('SMART_MCB', 'Breaker with SIM', toggles(1), { ...power, ...gsm }),
  type('SMART_MCB', 'Breaker', toggles(1), power),
  type('ENERGY_METER_1', 'Energy Meter', [], power),
  type('ENERGY_METER_3', 'Energy Meter, Three Phases', [], power),
  type('SENSOR_HUB', 'Sensor Hub', [], {
    ...withSensors('temp hum mot lux gas dust temperature light'),
    can_have_modular_sensors: true,
  }),
  type('DOOR_SENSOR', 'Door Sensor', [], withSensors('door bat')),
  type('GAS_SENSOR', 'Gas Sensor', [], withSensors('gas')),
  type('THERMOSTAT', 'Thermostat'),
  type('DOOR_BELL', 'Door Bell'),
  type('WUBO_LOCK', 'Door Lock', [], { ...bluetooth, ...roomless }),
  type('SMART_LOCK', 'Door Lock 2', [], { ...bluetooth, ...roomless }),
  type('SMART_DONGLE', 'Lock Dongle'),
  type('SMART_LOCK_PRO', 'Door Lock Pro', [], { ...bluetooth, ...vendorLock }),
  type('SMART_DOOR_LOCK', 'Door Lock Slim', [], { ...bluetooth, ...vendorLock }),
  type('SMART_GATEWAY', 'Lock Gateway', [], vendorLock),
  type('DOOR_BELL_PRO', 'Door Bell Pro', [], vendorCamera),
  type('SMART_CAM', 'Camera', [], vendorCamera),
];

export function getDeviceType(identifier: string): DeviceType {
  const found = deviceTypes.find((known) => known.identifier === identifier);
  if (!found) throw new Error(`No device type ${identifier}`);
  return found;
}

/**
 * The part of a device that depends on its type when it is new. A field that a type leaves out is
 * absent from the copy, so callers must expect any of them to be missing.
 */
type FactoryState = Partial<
  Pick<Device, 'state' | 'features' | 'device_config' | 'notif' | 'inside'>
>;

/**
 * One object stands in several states below, so it must not be changed in place; `getFactoryState`
 * copies it before handing it out.
 */
const disabledFeature = { supported: true, data: { isEnabled: false } };
/**
 * Position 0 is closed. `moveCurtain` refuses a device without `curt`, so a curtain type needs
 * this state to move at all; with inverse mode off, up leads to 100.
 */
const newCurtain: FactoryState = {
  state: { curt: { pos: 0 } },
  device_config: { crps: 1 },
  features: {
    curtain_inverse_mode_support: disabledFeature,
    curtain_opertaion_mode_support: { supported: true, data: { value: 1 } },
  },
};
const newBoard: FactoryState = {
  features: { increased_switch_delay: disabledFeature, disable_led_lights: disabledFeature },
};
const newDimmer: FactoryState = { features: { use_dimmer_1: disabledFeature } };
/**
 * `setLight` refuses a device without `color`, so a light type needs this state to take commands.
 */
const newLight: FactoryState = {
  state: { color: { c: '#ffffff', b: 255, wc: 1, p: 0 } },
  features: {
    rgb_conf: { supported: true, data: { value: 1 } },
    rgb_switch_override: { supported: true, data: { value: 1 } },
  },
};
const newMotor: FactoryState = { state: { HS: 2, NW: 18, AP: 1 } };
/**
 * `inside` has no `session` here; `endConnection` deletes one when a phone's connection ends. The
 * clock offset works out at -420,000 ms, seven minutes.
 */
const newLock: FactoryState = {
  state: { lock: { locked: true } },
  inside: {
    battery: 86,
    auto_lock: 0,
    clock_ahead_ms: -7 * 60_000,
    makes_sounds: true,
    remote_unlock: false,
    passage: null,
    lockData: '',
    credentials: [],
    log: [],
  },
};

/** A device's state when it is new or was deleted; its outputs are off. */
const factoryStates: Record<string, FactoryState | undefined> = {
  SW_3_REL: newBoard,
  TOUCH_DIMMER: newDimmer,
  TOUCH_CURT: newCurtain,
  CURTAIN_DRIVER: newCurtain,
  CHROMA: newLight,
  COLORS_BULB: newLight,
  WUBO_MOTOR: newMotor,
  SMART_MOTOR: newMotor,
  VALVE_OPEN: newMotor,
  THERMOSTAT: { state: { tmst: { p: 0, t: 24, rt: 25, m: 0, f: 0 } } },
  SENSOR_HUB: {
    state: { sns: { temphumid: [{ v: '25.0,50' }], mot: [{ v: '0' }], lux: [{ v: '300' }] } },
  },
  GAS_SENSOR: { state: { sns: { gas: [{ v: '100' }] } } },
  DOOR_SENSOR: {
    state: { sns: { door: [{ v: '1' }], bat: [{ v: '100' }] } },
    notif: [
      { k: 'door', v: 0, a: true },
      { k: 'door', v: 1, a: false },
      { k: 'bat', a: true },
    ],
  },
  WUBO_LOCK: newLock,
  SMART_LOCK: newLock,
  SMART_LOCK_PRO: newLock,
  SMART_DOOR_LOCK: newLock,
};
/**
 * The copy is needed because types share these constants: without it, unlocking one new lock in
 * place would change `newLock` for all four lock types. An identifier without an entry gives `{}`,
 * not an error.
 */
export const getFactoryState = (identifier: string): FactoryState =>
  structuredClone(factoryStates[identifier] ?? {});
