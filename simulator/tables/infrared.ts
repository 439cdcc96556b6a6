/** One model of remote control; `type` 1 holds codes of a protocol, 2 raw signals, 3 the limits of an air conditioner. */
export interface Codeset {
  _id: string;
  name: string;
  version: number;
  app_type: string;
  /** For a set-top box the id of its television provider. */
  brand: string;
  type: 1 | 2 | 3;
  is_ac?: boolean;
  keys: Record<string, unknown>[];
  [more: string]: unknown;
}

const common =
  'POWER,MUTE,VOLUME UP,VOLUME DOWN,CHANNEL UP,CHANNEL DOWN,MENU,UP,DOWN,LEFT,RIGHT,OK,BACK,EXIT';
const digits = '0,1,2,3,4,5,6,7,8,9';

const signal = (number: number) => ({
  code: `9000,4500,${560 + (number % 40)},1690`,
  first_seq_len: 34,
  sec_seq_len: 34,
});

/** Gives every key a code of its own. */
const keysOf = (names: string, codeOf: (number: number) => unknown) =>
  Object.fromEntries(names.split(',').map((name, at) => [name, codeOf(at)]));
const coded = (names: string, first: number) => [
  keysOf(names, (at) => `0x${(first + at * 0x0101).toString(16)}`),
];

/** An air conditioner's remote sends its whole state: a row for each state and the button that leads there. */
function states() {
  const rows: Record<string, unknown>[] = [];
  const row = (func: string, state: object) =>
    rows.push({
      func,
      temp_set: 24,
      fan_set: 'FAN_AUTO',
      power_set: 'ON',
      swing_set: 'ON',
      mode_set: 'COOL',
      ...state,
      ...signal(rows.length),
    });
  for (const mode_set of ['COOL', 'HEAT', 'DRY']) {
    row(`MODE ${mode_set}`, { mode_set });
    for (let temp_set = 18; temp_set <= 30; temp_set++) {
      if (temp_set > 18) row('TEMP UP', { temp_set, mode_set });
      if (temp_set < 30) row('TEMP DOWN', { temp_set, mode_set });
    }
    for (const speed of ['AUTO', 'LOW', 'MID', 'HIGH']) {
      row(`FAN SPD ${speed}`, { fan_set: `FAN_${speed.replace('HIGH', 'HI')}`, mode_set });
    }
  }
  row('POWER ON', {});
  row('POWER OFF', { power_set: 'OFF' });
  return rows;
}

const codeset = (
  _id: string,
  name: string,
  app_type: string,
  brand: string,
  more: Partial<Codeset>,
): Codeset => ({
  _id: `codeset-${_id}`,
  name,
  app_type,
  brand,
  version: 1,
  freq: 38,
  rpt_cnt: 1,
  type: 1,
  keys: [],
  ...more,
});
const nec = { protocol: 2, proto_name: 'NEC', len: 32, wave_gap: 40 };

export const codesets = [
  codeset('tv', 'Television 1', 'TV', 'Samsung', {
    ...nec,
    model_name: 'Series 7',
    keys: coded(`${common},${digits},INPUT,SMART`, 0xe0e01000),
  }),
  codeset('tv-raw', 'Television 2', 'TV', 'Samsung', {
    type: 2,
    keys: [keysOf(`${common},${digits}`, signal)],
  }),
  codeset('tv-toggling', 'Television 3', 'TV', 'Philips', {
    ...nec,
    mask: '0x800',
    keys: coded(`${common},${digits}`, 0x1000),
  }),
  codeset('set-top-box', 'Set Top Box 1', 'Set Top Box', 'provider-1', {
    ...nec,
    is_stb: true,
    keys: coded(`${digits},${common},RECORD,STOP,PLAY,PAUSE`, 0xa1000000),
  }),
  codeset('ac', 'Air Conditioner 1', 'Air Conditioner', 'Daikin', {
    type: 2,
    is_ac: true,
    keys: states(),
  }),
  codeset('ac-limits', 'Air Conditioner 2', 'Air Conditioner', 'LG', {
    type: 3,
    is_ac: true,
    protocol: 15,
    constraints: {
      min_temp: 16,
      max_temp: 30,
      modes: ['COOL', 'HEAT', 'AUTO'],
      fan_speeds: ['AUTO', 'LOW', 'MID', 'HIGH'],
    },
  }),
];
