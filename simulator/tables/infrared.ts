/**
 * A remote's codes. `type` 1 contains protocol codes, 2 raw signals, 3 the limits of an air
 * conditioner.
 */
export interface Codeset {
  _id: string;
  version: number;
  app_type: string;
  /** For a set-top box the provider's id. */
  brand: string;
  type: 1 | 2 | 3;
  is_ac?: boolean;
  keys: Record<string, unknown>[];
  protocol: number;
  /**
   * Every second code is combined (XOR) with the mask, so that a repeated key press can be
   * recognised.
   */
  mask?: string;
  constraints?: { min_temp: number; max_temp: number; modes: string[]; fan_speeds: string[] };
  [more: string]: unknown;
}

/** A code of the remote's protocol, or a raw signal. */
export type KeyCode = string | { code: string; first_seq_len: number; sec_seq_len: number };

/**
 * An air conditioner's state: `temp_set`, `fan_set`, `power_set` and `mode_set`; missing fields
 * stay unchanged.
 */
export type AcState = Record<string, unknown>;

/** The cloud's protocol ids by the infrared blasters' protocol numbers. */
export const blasterProtocols: Record<string, number | undefined> = { 1: 101, 2: 2, 6: 3, 17: 117 };

const digits = '0,1,2,3,4,5,6,7,8,9';
const commonKeys = `POWER,MUTE,VOLUME UP,VOLUME DOWN,CHANNEL UP,CHANNEL DOWN,MENU,UP,DOWN,LEFT,RIGHT,OK,BACK,${digits}`;

/** Creates a different code for every key. */
const createKeys = (names: string, codeOf: (index: number) => KeyCode) => [
  Object.fromEntries(names.split(',').map((name, index) => [name, codeOf(index)])),
];
/** Codes differ between makers, so that a remote controls only its own appliance. */
const createProtocolCodes = (makerNo: number) => (index: number) =>
  `0x${(makerNo * 0x10000 + 0x1000 + index * 0x0101).toString(16)}`;
const createRawSignals = (makerNo: number) => (index: number) => ({
  code: `9000,4500,${560 + index},${1690 + makerNo}`,
  first_seq_len: 34,
  sec_seq_len: 34,
});

const defaultAcState = { fan_set: 'FAN_AUTO', power_set: 'ON', swing_set: 'ON', mode_set: 'COOL' };
const temperatures = Array.from({ length: 13 }, (_, index) => 18 + index);
const fanSpeeds = { AUTO: 'FAN_AUTO', LOW: 'FAN_LOW', MID: 'FAN_MID', HIGH: 'FAN_HI' };
/** An air conditioner's remote sends its whole state: one row per state and key. */
const acStates = [
  ...temperatures.map((temp_set) => ({ func: 'POWER ON', temp_set })),
  { func: 'POWER OFF', power_set: 'OFF' },
  ...['COOL', 'HEAT', 'DRY', 'AUTO'].flatMap((mode_set) => [
    { func: `MODE ${mode_set}`, mode_set },
    ...temperatures.slice(1).map((temp_set) => ({ func: 'TEMP UP', temp_set, mode_set })),
    ...temperatures.slice(0, -1).map((temp_set) => ({ func: 'TEMP DOWN', temp_set, mode_set })),
    ...Object.entries(fanSpeeds).flatMap(([name, fan_set]) =>
      temperatures.map((temp_set) => ({ func: `FAN SPD ${name}`, fan_set, temp_set, mode_set })),
    ),
  ]),
].map((state, index) => ({
  ...defaultAcState,
  temp_set: 24,
  ...state,
  ...createRawSignals(1)(index),
}));

const necProtocol = { protocol: 2, proto_name: 'NEC', len: 32, wave_gap: 40, freq: 38, rpt_cnt: 1 };
const createCodeset = (name: string, app_type: string, brand: string, more: Partial<Codeset>) => {
  const _id = `codeset-${name}`;
  return {
    _id,
    name,
    app_type,
    brand,
    version: 1,
    type: 1,
    keys: [],
    ...necProtocol,
    ...more,
  } as Codeset;
};
const acLimits = {
  min_temp: 16,
  max_temp: 30,
  modes: ['COOL', 'HEAT'],
  fan_speeds: Object.keys(fanSpeeds),
};

/**
 * Brands and keys by appliance type. Each brand gets three remotes: protocol codes, raw signals,
 * and protocol codes with a mask.
 */
const makers = {
  TV: ['Sony,Panasonic,Toshiba,Hitachi,Sharp,Sanyo,Onida,Videocon,Haier', commonKeys],
  Projector: [
    'Epson,BenQ',
    'POWER OFF,POWER ON,MENU,MUTE,VOLUME UP,VOLUME DOWN,BRIGHTNESS UP,BRIGHTNESS DOWN,UP,DOWN,LEFT,RIGHT,ENTER,OK',
  ],
  'AV Receiver': [
    'Yamaha,Denon',
    'POWER,MUTE,VOLUME UP,VOLUME DOWN,MENU,UP,DOWN,LEFT,RIGHT,ENTER,OK',
  ],
  'Disc Player': [
    'Pioneer,Philips',
    'POWER OFF,POWER ON,PLAY,STOP,OPEN/CLOSE,PREV,REV,FWD,NEXT,PAUSE,UP,DOWN,LEFT,RIGHT,ENTER',
  ],
  'Media Streamer': [
    'Roku',
    'POWER,PLAY,PAUSE,VOLUME UP,VOLUME DOWN,REV,FWD,UP,DOWN,LEFT,RIGHT,ENTER',
  ],
  Fan: [
    'Orient,Usha',
    'POWER,LIGHT,SET SPEED 1,SET SPEED 2,SET SPEED 3,SET SPEED 4,SET SPEED 5,REVERSE,SMART,TIMER 2H,TIMER 4H,TIMER 8H',
  ],
  'Home Automation': [
    'Anchor',
    'ALL OFF,ALL ON,LIGHT 1,LIGHT 2,LIGHT 3,LIGHT 4,FAN UP,FAN DOWN,FAN POWER,FAN2 POWER,SCENE',
  ],
  'Set Top Box': ['provider-3,provider-4', `${commonKeys},RECORD,STOP,PLAY,PAUSE`],
} as const;

const createRemotes = (app_type: string, brand: string, names: string, makerNo: number) => {
  const maker = `${brand} ${app_type}`.toLowerCase().replaceAll(' ', '-');
  const remote = (n: number, more: Partial<Codeset>) =>
    createCodeset(`${maker}-${n}`, app_type, brand, { model_name: `Model ${n}00`, ...more });
  return [
    remote(1, { keys: createKeys(names, createProtocolCodes(makerNo)) }),
    remote(2, { type: 2, keys: createKeys(names, createRawSignals(makerNo)) }),
    remote(3, {
      protocol: 101,
      mask: '0x800',
      keys: createKeys(names, createProtocolCodes(makerNo + 1)),
    }),
  ];
};
const makerCodesets = Object.entries(makers).flatMap(([app_type, [brands, names]], kind) =>
  brands
    .split(',')
    .flatMap((brand, index) =>
      createRemotes(app_type, brand, names, 0x20 * (kind + 1) + 2 * index),
    ),
);

/** The number of keys offered when a remote is tested. */
const trialKeyCount = 4;
const trialAcKeys = ['POWER ON', 'POWER OFF', 'MODE HEAT', 'TEMP UP'];

/** The part of a remote that is used for testing it; raw codes come in a plain map. */
export function limitToTrialKeys(codeset: Codeset) {
  const { is_ac, type, keys } = codeset;
  if (is_ac) {
    const rows = trialAcKeys.flatMap((step) => keys.find(({ func }) => func === step) ?? []);
    return { ...codeset, keys: rows };
  }
  const named = Object.entries(keys[0] ?? {}).filter(([name]) => !/^\d$/.test(name));
  const tried = Object.fromEntries(named.slice(0, trialKeyCount));
  return { ...codeset, keys: type === 2 ? tried : [tried] };
}

export const codesets = [
  createCodeset('tv', 'TV', 'Samsung', {
    keys: createKeys(`${commonKeys},INPUT,SMART,ENTER,EXIT`, createProtocolCodes(1)),
  }),
  createCodeset('tv-raw', 'TV', 'Samsung', {
    type: 2,
    keys: createKeys(commonKeys, createRawSignals(2)),
  }),
  createCodeset('tv-toggling', 'TV', 'Philips', {
    protocol: 101,
    mask: '0x800',
    keys: createKeys(commonKeys, createProtocolCodes(2)),
  }),
  createCodeset('set-top-box', 'Set Top Box', 'provider-1', {
    is_stb: true,
    keys: createKeys(`${commonKeys},RECORD,STOP,PLAY,PAUSE`, createProtocolCodes(3)),
  }),
  createCodeset('ac', 'Air Conditioner', 'Daikin', { type: 2, is_ac: true, keys: acStates }),
  createCodeset('ac-limits', 'Air Conditioner', 'LG', {
    type: 3,
    is_ac: true,
    protocol: 117,
    constraints: acLimits,
  }),
  ...makerCodesets,
];
