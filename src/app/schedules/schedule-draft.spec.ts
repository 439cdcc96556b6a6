/*
 * Checks the way of a schedule from draft to request and from stored record back to draft. Most
 * cases start from plan(), a complete draft for 07:05 on workdays, and change only what they test.
 * Bodies are compared after a JSON round trip, so the expectations describe what is transmitted
 * rather than the objects in memory. Further cases cover when the form can be saved and which
 * temperatures an air conditioner accepts.
 */
import { SwitchAppliance } from '../core/model/device';
import { ScheduleRecord } from '../core/model/schedule';
import { AcTimerContext, temperaturesFor } from './ac-timer-context';
import {
  editScheduleBody,
  isScheduleComplete,
  toRecord,
  newScheduleDraft,
  createScheduleBody,
  createTimerBody,
  toScheduleDraft,
  ScheduleDraft,
} from './schedule-draft';

/** As it goes out. */
const sent = (body: object) => JSON.parse(JSON.stringify(body)) as Record<string, unknown>;

/**
 * Has no dimming_steps, so the default of 5 applies to the dimmer values expected below. The
 * prefixed _id lets a test see that only "S2" is sent.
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
 * Holds no power codes, and its type is a text although the bodies are expected to carry the
 * number 3. Its ids differ from the fan's, so a mix-up of the two would show.
 */
const unit: AcTimerContext = { sb_id: 'ud-9', device_id: 'wd-9', ir_appliance_id: 'ac', type: '3' };
const plan = (more: Partial<ScheduleDraft> = {}) => newScheduleDraft({ time: '07:05', ...more });

// The time "07:05" must arrive as the numbers 7 and 5. The days come from the default draft, as
// plan() sets none.
it('sends a new schedule as numbers, with the workdays that stand chosen', () => {
  expect(sent(createScheduleBody(plan(), fan, 'H'))).toMatchObject({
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
 * Stands for a key that must not be sent: JSON.stringify drops undefined values, so reading such a
 * key from the parsed body gives undefined.
 */
const none = undefined;
// Each row names the changed draft values and the fields to look for. An untouched dimmer counts
// as step 1 of 5 and sends 20, while the top step sends 99. The last row shows that a chosen day
// is dropped when the schedule runs once.
it.each<[string, Partial<ScheduleDraft>, Record<string, unknown>]>([
  ['a switch', { on: false }, { actionType: 'switchAction', switch_state: 0, dimm_value: none }],
  [
    'a level nobody moved',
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
])('plans %s', (_, choice, fields) => {
  // Fields are compared one by one, so that an expected undefined matches an absent key; the
  // field's name labels a failure.
  const body = sent(createScheduleBody(plan(choice), fan));
  for (const [field, value] of Object.entries(fields)) expect(body[field], field).toEqual(value);
});

// Colour, white and curtain start as null and block saving until chosen. A dimmer does not,
// because an unset step has a usable default; missing days matter only for a repeating schedule.
it.each<[string, Partial<ScheduleDraft>, boolean]>([
  ['no time', { time: '' }, false],
  ['no day', { days: [] }, false],
  ['no day, but one run', { days: [], repeats: false }, true],
  ['no colour', { act_type: 'color' }, false],
  ['no white', { act_type: 'brightness' }, false],
  ['no way for a curtain', { act_type: 'curtain' }, false],
  ['a level nobody moved', { act_type: 'regulate' }, true],
])('can be saved with %s: it would do something', (_, choice, complete) => {
  expect(isScheduleComplete(plan(choice))).toBe(complete);
});

describe('an edit', () => {
  // isActive is false on purpose of the check: an edit must carry the stored flag, whereas
  // creating a schedule sets it to true.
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
  // Reads a record into a draft and sends it back unchanged. The 5 steps used for reading must
  // equal the default used for writing, or dimmer values would shift.
  const edited = (schedule: ScheduleRecord, of = unit) => {
    const isTimer = schedule.actionType === 'irAction';
    const same = toScheduleDraft(schedule, 5);
    return sent(editScheduleBody(same, schedule, fan, isTimer ? of : null));
  };

  // The level 60 is turned into a step and back, and must come out as 60 again.
  it('sends what it found, the time as texts', () => {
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

  // Applies an edit's result to the stored record and edits once more; the second body must repeat
  // the first. The key comes from the clock, so it is left out of the comparison. Object.assign
  // keeps the _id, which the written record lacks.
  it('can be repeated from what it has written back', () => {
    const cases: ScheduleRecord[] = [
      record({ args: { act_type: 'color', color_value: '#00ff00' } }),
      record({ args: { act_type: 'switch', switch_state: 0 } }),
      record({ actionType: 'irAction', ir_state: true, args: { temp_set: 24 } }),
    ];
    for (const schedule of cases) {
      const { key: _first, ...first } = edited(schedule);
      const isTimer = schedule.actionType === 'irAction';
      Object.assign(schedule, toRecord(toScheduleDraft(schedule, 5), 5, isTimer));
      expect(edited(schedule)).toMatchObject(first);
    }
  });

  // The stored temperature is the text "24" but must be sent as the number 24, and the ids must be
  // the unit's, not the fan's.
  it("names the blaster of an air conditioner's schedule", () => {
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

// Without codes the fields follow the draft, so even "off" carries its 20 degrees. With codes, a
// false row is skipped and the draft's 20 is still used when turning on; when turning off, the
// code's own "24" is sent instead.
it.each<[string, AcTimerContext, boolean, Record<string, unknown>]>([
  ['its limits', unit, false, { type: 3, power_set: 'OFF', func: 'POWER OFF', temp_set: 20 }],
  [
    'codes, of which the first row is missing',
    { ...unit, type: 2, power_codes: [false, { codeset: 'C', func: 'POWER ON', power_set: 'ON' }] },
    true,
    { codeset: 'C', func: 'TEMP UP', power_set: 'ON', temp_set: 20 },
  ],
  [
    'codes',
    { ...unit, type: 2, power_codes: [{ codeset: 'C', power_set: 'OFF', temp_set: '24' }] },
    false,
    { codeset: 'C', power_set: 'OFF', temp_set: '24', ir_state: false },
  ],
])('turns an air conditioner by %s', (_, of, on, fields) => {
  expect(sent(createTimerBody(plan({ on }), of, 'H'))).toMatchObject(fields);
});

it('turns a unit on only at a temperature that it can hold', () => {
  // 20 degrees lies below the minimum of 22, so turning on is refused, while turning off needs no
  // valid temperature.
  const ready = (on: boolean) =>
    isScheduleComplete(plan({ on, temperature: 20 }), temperaturesFor({ min_temp: 22 }));
  expect([ready(true), ready(false)]).toEqual([false, true]);

  // Takes the first and last entry of the list: 18 to 29 without a context, 16 to 30 when the
  // context sets those limits.
  const ends = (of?: Partial<AcTimerContext>) => [
    temperaturesFor(of)[0],
    temperaturesFor(of).at(-1),
  ];
  expect([ends(), ends({ min_temp: 16, max_temp: 30 })]).toEqual([
    [18, 29],
    [16, 30],
  ]);
});
