/*
 * Checks how a schedule draft becomes a request body, how a stored record becomes a draft again,
 * and which drafts are complete. The fixtures cover a switch appliance and two sorts of air
 * conditioner context: one described by limits and modes, the other by a table of codes. Most
 * cases are rows of a table with a choice and the fields expected for it, and other fields of the
 * body are not compared. The tests for editing send records back and forth, since a conversion
 * that loses a value would change schedules the user did not touch.
 */
import { SwitchAppliance } from '../core/model/device';
import { ScheduleRecord } from '../core/model/schedule';
import { AcState, Codeset } from '../core/model/infrared';
import { AcTimerContext, temperaturesFor, toAcTimerContext } from './ac-timer-context';
import {
  createScheduleBody,
  createTimerBody,
  editScheduleBody,
  toScheduleRecord,
} from './schedule-bodies';
import {
  isScheduleComplete,
  newScheduleDraft,
  ScheduleDraft,
  toScheduleDraft,
} from './schedule-draft';

/** The body as JSON, without undefined fields. */
const toJson = (body: object) => JSON.parse(JSON.stringify(body)) as Record<string, unknown>;

/**
 * The tests expect 'S2', the last part of `_id`, as the body's `id`, and `device_id` under two
 * names. There is no `dimming_steps`, so the expected levels rest on the default number of steps.
 */
const fan = {
  _id: 'switches_R_S2',
  name: 'Fan',
  UDid: 'ud-1',
  device_id: 'wd-1',
  switch_no: 2,
  switch_type: 'regulator',
} as SwitchAppliance;
/**
 * An air conditioner known by its modes alone: no codeset and no temperature limits, so the
 * default range applies. `type` is text here, while the bodies are expected to carry the number 3.
 */
const acContext: AcTimerContext = {
  sb_id: 'ud-9',
  device_id: 'wd-9',
  ir_appliance_id: 'ac',
  type: '3',
  modes: ['COOL', 'HEAT'],
};
/**
 * One row of a code table. Fan and swing are the same in each row, so that the cases differ in
 * function, temperature, mode and power.
 */
const codeRow = (func: string, temp_set: string, mode_set: string, power_set = 'ON') =>
  ({ func, temp_set, mode_set, power_set, fan_set: 'FAN_AUTO', swing_set: 'ON' }) as AcState;
/**
 * The rows are chosen for their overlaps. 24 and 25 occur only with the power off, so they must
 * not be offered for turning on. Heating at 21 exists twice, as 'MODE HEAT' and 'TEMP UP', which
 * tests that the temperature is listed once and which row is taken.
 */
const tableContext = toAcTimerContext(
  {
    _id: 'ac',
    name: 'AC',
    type: 'Air Conditioner',
    remote_codeset: 'C',
    paired_ud: { _id: 'ud-9', wd_id: 'wd-9' },
  },
  {
    _id: 'C',
    type: 2,
    is_ac: true,
    keys: [
      codeRow('POWER ON', '18', 'COOL'),
      codeRow('POWER OFF', '24', 'COOL', 'OFF'),
      codeRow('TEMP UP', '25', 'COOL', 'OFF'),
      codeRow('MODE HEAT', '21', 'HEAT'),
      codeRow('TEMP DOWN', '20', 'HEAT'),
      codeRow('TEMP UP', '21', 'HEAT'),
    ],
  } as unknown as Codeset,
);
/**
 * A new draft at a fixed time. `more` comes last, so a case can replace the time as well, for
 * example with an empty one.
 */
const draft = (more: Partial<ScheduleDraft> = {}) => newScheduleDraft({ time: '07:05', ...more });

// The time '07:05' must arrive as the numbers 7 and 5, unlike in an edit, which sends text.
// `mobId` differs from run to run, so only its form of eight digits is checked.
it('creates a schedule with numeric times and the preselected workdays', () => {
  expect(toJson(createScheduleBody(draft(), fan, 'H'))).toMatchObject({
    UDid: 'ud-1',
    device: 'wd-1',
    deviceId: 'wd-1',
    id: 'S2',
    switch_no: 2,
    homeId: 'H',
    hour: 7,
    mins: 5,
    days: [1, 2, 3, 4, 5],
    isRepeat: true,
    isActive: true,
    mobId: expect.stringMatching(/^\d{8}$/),
  });
});

/**
 * Marks a field that must not be sent: `toJson` drops undefined fields, and reading a missing one
 * gives undefined. A `null` in the body would not pass as this.
 */
const none = undefined;
// Each row has a title, the changes to the draft and the expected fields. The first makes sure
// that a level chosen earlier does not leak into a switch action, the last that a single run drops
// its chosen day 6.
it.each<[string, Partial<ScheduleDraft>, Record<string, unknown>]>([
  [
    'a switch, after a level was chosen',
    { on: false, step: 4 },
    { actionType: 'switchAction', switch_state: 0, dimm_value: none },
  ],
  [
    'a level that was not changed',
    { act_type: 'regulate' },
    { act_type: 'regulate', dimm_value: 20, switch_state: none },
  ],
  ['the top level', { act_type: 'regulate', step: 5 }, { dimm_value: 99 }],
  [
    'a colour',
    { act_type: 'color', color: '#ff0000' },
    { actionType: 'colorAction', white_channel: 0 },
  ],
  [
    'a white',
    { act_type: 'brightness', brightness: '153.00' },
    { actionType: 'brightnessAction', brightness_value: '153.00', white_channel: 1 },
  ],
  [
    'a curtain',
    { act_type: 'curtain', curtain: 'cart_up' },
    { actionType: 'curtainAction', type: 'curtain', curtain_action: 'cart_up', switch_state: none },
  ],
  ['one run', { repeats: false, days: [6] }, { days: [], isRepeat: false }],
])('creates a schedule with %s', (_, choice, fields) => {
  // Compares field by field, with the name as the message, so a failure tells which field was
  // wrong.
  const body = toJson(createScheduleBody(draft(choice), fan));
  for (const [field, value] of Object.entries(fields)) expect(body[field], field).toEqual(value);
});

// Shows what blocks saving. Days count only for a repeating schedule, and a dimmer level may stay
// unset because it has a default, unlike a colour, a white or a curtain action.
it.each<[string, Partial<ScheduleDraft>, boolean]>([
  ['no time', { time: '' }, false],
  ['no day', { days: [] }, false],
  ['no day, but one run', { days: [], repeats: false }, true],
  ['no colour', { act_type: 'color' }, false],
  ['no white', { act_type: 'brightness' }, false],
  ['no action for a curtain', { act_type: 'curtain' }, false],
  ['a level that was not changed', { act_type: 'regulate' }, true],
])('isScheduleComplete: %s', (_, choice, complete) => {
  expect(isScheduleComplete(draft(choice))).toBe(complete);
});

describe('editScheduleBody', () => {
  // A paused schedule by default, so the edits also show that saving does not resume it.
  const record = (more: Partial<ScheduleRecord>): ScheduleRecord => ({
    _id: 'X',
    hour: 7,
    mins: 5,
    days: [1],
    isActive: false,
    isTimed: false,
    actionType: 'switchAction',
    ...more,
  });
  // The round trip of an edit without changes: record to draft to body. The blaster's context is
  // passed for infrared schedules only; the others go to the fan.
  const edited = (schedule: ScheduleRecord) => {
    const isTimer = schedule.actionType === 'irAction';
    const unchanged = toScheduleDraft(schedule, 5);
    return toJson(editScheduleBody(unchanged, schedule, fan, isTimer ? acContext : null));
  };

  // Level 60 becomes a step out of five and must come back as 60. Hour and minute are text with a
  // leading zero here. For a curtain the level is expected as an explicit `null`, not as a missing
  // field.
  it('keeps unchanged values and sends the time as strings', () => {
    const schedule = record({ args: { act_type: 'regulate', dimm_value: 60 } });
    expect(edited(schedule)).toMatchObject({
      scheduleId: 'X',
      hour: '07',
      mins: '05',
      days: [1],
      isActive: false,
      act_type: 'regulate',
      dimm_value: 60,
      switch_no: 2,
    });
    const curtain = record({ args: { act_type: 'curtain', curtain_action: 'cart_down' } });
    expect(edited(curtain)).toMatchObject({ curtain_action: 'cart_down', dimm_value: null });
  });

  // A colour record without a switch state must not be read as turned off, so 1 is expected.
  it('turns the light on for a colour, although the record has no `switch_state`', () => {
    const colour = record({ args: { act_type: 'color', color_value: '#00ff00' } });
    expect(edited(colour)).toMatchObject({ color_value: '#00ff00', switch_state: 1 });
  });

  // Sends once, overwrites the record with what `toScheduleRecord` makes of its draft, and sends
  // again. The second body must contain all of the first except `key`, which is left out of the
  // comparison. This guards the update that a page makes to its local list after saving.
  it('sends the same again after the local record was updated', () => {
    const cases: ScheduleRecord[] = [
      record({ args: { act_type: 'color', color_value: '#00ff00' } }),
      record({ args: { act_type: 'switch', switch_state: 0 } }),
      record({ actionType: 'irAction', ir_state: true, args: { temp_set: 24 } }),
    ];
    for (const schedule of cases) {
      const { key: _first, ...first } = edited(schedule);
      const isTimer = schedule.actionType === 'irAction';
      // Replaces `args` as a whole, so a value that `toScheduleRecord` forgets is really gone in
      // the second round.
      Object.assign(schedule, toScheduleRecord(toScheduleDraft(schedule, 5), 5, isTimer));
      expect(edited(schedule)).toMatchObject(first);
    }
  });

  // The addresses must come from the context ('ud-9', 'wd-9') although the fan with 'ud-1' is
  // passed too. The stored temperature is the text '24' and is sent as a number.
  it('addresses the infrared blaster of an air conditioner', () => {
    const schedule = record({ actionType: 'irAction', ir_state: true, args: { temp_set: '24' } });
    const power = { type: 3, power_set: 'ON', func: 'POWER ON', temp_set: 24 };
    expect(edited(schedule)).toMatchObject({
      UDid: 'ud-9',
      device: 'wd-9',
      ir_state: true,
      ...power,
    });
  });
});

// With limits, mode and temperature are sent directly, and the mode is left out if it is unknown,
// unsupported or the unit is turned off. With a table, a row is looked up: heating at 20 finds
// 'TEMP DOWN', and at 21 'TEMP UP' is expected rather than 'MODE HEAT'. Turning off uses the
// 'POWER OFF' row with that row's own '24' as text, whatever temperature the draft has.
it.each<[string, AcTimerContext, Partial<ScheduleDraft>, Record<string, unknown>]>([
  [
    'limits',
    acContext,
    { on: false, mode: 'HEAT' },
    { type: 3, power_set: 'OFF', func: 'POWER OFF', temp_set: 20, mode_set: none },
  ],
  ['limits', acContext, { mode: 'HEAT' }, { func: 'POWER ON', temp_set: 20, mode_set: 'HEAT' }],
  ['limits that lack the mode', acContext, { mode: 'DRY' }, { mode_set: none }],
  ['limits and no known mode', acContext, {}, { power_set: 'ON', mode_set: none }],
  [
    'a code table',
    tableContext,
    { on: false, mode: 'HEAT' },
    { codeset: 'C', power_set: 'OFF', func: 'POWER OFF', temp_set: '24', ir_state: false },
  ],
  [
    'a code table',
    tableContext,
    { mode: 'HEAT', temperature: 20 },
    { codeset: 'C', power_set: 'ON', func: 'TEMP DOWN', temp_set: 20, mode_set: 'HEAT' },
  ],
  [
    'a code table',
    tableContext,
    { mode: 'HEAT', temperature: 21 },
    { func: 'TEMP UP', temp_set: 21, mode_set: 'HEAT' },
  ],
  [
    'a code table and no known mode',
    tableContext,
    { temperature: 18 },
    { func: 'POWER ON', temp_set: 18, mode_set: none },
  ],
])('controls an air conditioner with %s', (_, context, choice, fields) => {
  const body = toJson(createTimerBody(draft(choice), context, 'H'));
  for (const [field, value] of Object.entries(fields)) expect(body[field], field).toEqual(value);
});

// Stored values that the new codes lack give way to ones they have. DRY is in neither context, so
// COOL, the first mode, takes its place; FAN_AUTO becomes FAN_LOW where that is the only fan
// setting. HEAT is supported and stays. `none` shows that values which the new context does not
// know are not sent.
it.each<[string, AcTimerContext, Partial<ScheduleRecord>, Record<string, unknown>]>([
  [
    'on, from a code table to limits',
    { ...acContext, codeset: 'L', fanSets: ['FAN_LOW'] },
    { args: { mode_set: 'DRY', fan_set: 'FAN_AUTO', codeset: 'C' } },
    { type: 3, codeset: 'L', mode_set: 'COOL', fan_set: 'FAN_LOW' },
  ],
  [
    'on, to limits that have its mode',
    acContext,
    { args: { mode_set: 'HEAT' } },
    { mode_set: 'HEAT', fan_set: none, codeset: none },
  ],
  [
    'off, to limits that lack the mode of its code',
    acContext,
    { ir_state: false, args: { mode_set: 'DRY' } },
    { power_set: 'OFF', mode_set: 'COOL' },
  ],
  [
    'on, from limits to a code table',
    tableContext,
    { args: { type: 3, mode_set: 'DRY', fan_set: 'FAN_HI', temp_set: 18 } },
    { type: 2, codeset: 'C', func: 'POWER ON', mode_set: 'COOL', fan_set: 'FAN_AUTO' },
  ],
])('replaces what new codes lack in a schedule: %s', (_, context, stored, fields) => {
  // Turns the unit on unless the row says otherwise, as the third one does with `ir_state: false`.
  const record: ScheduleRecord = {
    _id: 'X',
    hour: 7,
    mins: 5,
    days: [],
    isActive: true,
    actionType: 'irAction',
    ir_state: true,
    ...stored,
  };
  // Draft and body get the same new context, as in a real change of codes; the old codes appear
  // only in the stored `args`.
  const body = toJson(editScheduleBody(toScheduleDraft(record, 5, context), record, fan, context));
  for (const [field, value] of Object.entries(fields)) expect(body[field], field).toEqual(value);
});

// The mode of a schedule that turns the unit off merely belongs to the code that was sent, so the
// draft must not present it as the user's choice.
it('keeps the mode of a schedule that turns an air conditioner on', () => {
  const record = {
    ...toScheduleRecord(draft({ mode: 'HEAT' }), 5, true),
    _id: 'X',
    isActive: true,
  };
  expect(toScheduleDraft(record, 5).mode).toBe('HEAT');
  const off = { ...record, ir_state: false, args: { mode_set: 'COOL' } };
  expect(toScheduleDraft(off, 5).mode).toBeUndefined();
});

// With a minimum of 22 a temperature of 20 is incomplete for turning on, but irrelevant for
// turning off.
it('requires a supported temperature to turn an air conditioner on', () => {
  const isComplete = (on: boolean) =>
    isScheduleComplete(draft({ on, temperature: 20 }), temperaturesFor({ min_temp: 22 }));
  expect([isComplete(true), isComplete(false)]).toEqual([false, true]);

  // The two ends of the list of temperatures. Without limits these are 18 and 29; given limits
  // replace them and are themselves included.
  const range = (limits?: Partial<AcTimerContext>) => [
    temperaturesFor(limits)[0],
    temperaturesFor(limits).at(-1),
  ];
  expect([range(), range({ min_temp: 16, max_temp: 30 })]).toEqual([
    [18, 29],
    [16, 30],
  ]);
  // COOL yields just 18, because its rows with 24 and 25 have the power off. The table has no row
  // for DRY, so the temperatures of all modes are offered, without duplicates and in ascending
  // order.
  expect(['HEAT', 'COOL', 'DRY'].map((mode) => temperaturesFor(tableContext, mode))).toEqual([
    [20, 21],
    [18],
    [18, 20, 21],
  ]);
});
