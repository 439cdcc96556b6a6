/*
 * Checks how choices become scene and routine actions and come back from a record, using one small
 * made-up home. `rooms` is built once and shared by the tests, which pick items by id through
 * `choices` and pass the result to `buildItemActions`. Passing `days` makes a routine; leaving
 * them out makes a scene. `toLines` shortens the actions to strings, so that order, state and time
 * can be compared at a glance.
 */
import { RoomEntry } from '../core/homes/home-index';
import { actionsByTarget } from '../core/automation/scenes';
import { SwitchAppliance, UserDevice } from '../core/model/device';
import { IrAppliance } from '../core/model/infrared';
import { SceneAction } from '../core/model/scene';
import {
  ItemChoice,
  buildItemActions,
  toSceneRooms,
  recordedChoice,
  findTooEarly,
  findMissingLook,
  moveWithStart,
  timeOf,
} from './scene-items';

/**
 * Id and name are the same, so expected values can be read against the fixture. The cast allows
 * leaving out fields that the tests don't need.
 */
const output = (id: string, switch_type: string, more = {}) =>
  ({ _id: id, name: id, switch_no: 1, switch_type, UDid: '', ...more }) as SwitchAppliance;
const device = (id: string, device_type: string, ...switch_appliances: SwitchAppliance[]) =>
  ({ _id: id, wd_id: `wd-${id}`, device_name: id, device_type, switch_appliances }) as UserDevice;
/**
 * With `blaster` false the remote has no paired device, and choosing it yields no action.
 */
const remote = (id: string, room: string | null, blaster = true): IrAppliance => ({
  _id: id,
  name: id,
  type: 'Air Conditioner',
  room_id: room ? { _id: room, name: room } : null,
  paired_ud: blaster ? { _id: 'blaster', wd_id: 'wd-blaster' } : null,
});

/**
 * The curtain device `blind` gives two items, the curtain itself and its switch `lamp`. The room
 * `others` has no name, which later shows up as an empty string.
 */
const home: RoomEntry[] = [
  {
    room_id: 'hall',
    room_name: 'Hall',
    devices: [
      device('blind', 'TOUCH_CURT', output('lamp', 'toggle')),
      device('board', 'SW', output('fan', 'regulator', { dimming_steps: 9 })),
    ],
  },
  { room_id: 'others', devices: [device('mood', 'CHROMA', output('light', 'color'))] },
];
/**
 * Covers the ways a remote can be placed: in a known room, in a room without devices, which gets
 * added, and without a room, which leaves it out. `mute` is listed in the hall although it cannot
 * act.
 */
const rooms = toSceneRooms(home, [
  remote('ac', 'hall'),
  remote('lonely', 'attic'),
  remote('roomless', null),
  remote('mute', 'hall', false),
]);

/** One line for each action: target, state and time. */
const toLines = (actions: SceneAction[]) =>
  actions.map((one) =>
    [
      one.switch_appliance_id ?? one.ir_appliance ?? one.UDid,
      one.act_type === 'regulate' ? 'level' : '',
      one.curtain_action ?? one.ir_action ?? one.switch_state,
      one.dimm_value?.toFixed() ?? '',
      one.hour === undefined ? '' : `${one.hour}:${one.mins}`,
    ]
      .filter((part) => part !== '')
      .join(' '),
  );

/**
 * Returns undefined for ids that are not named, which `buildItemActions` takes as not included.
 */
const choices = (chosen: Record<string, ItemChoice['settings']>) => (item: { id: string }) =>
  chosen[item.id] && { isIncluded: true, settings: chosen[item.id]! };
const actionsOf = (parts: ReturnType<typeof buildItemActions>) =>
  parts.flatMap(({ actions }) => actions);

it('lists rooms that have only remotes last', () => {
  expect(rooms.map(({ id, name }) => [id, name])).toEqual([
    ['hall', 'Hall'],
    ['others', ''],
    ['attic', 'attic'],
  ]);
});

it('puts the actions of remotes first in a scene and last in a routine', () => {
  // Kept in a constant because the check below compares the array by identity, not by content.
  const days = [0, 6];
  const evening = choices({
    ac: [{ on: false }],
    mute: [{ on: true }],
    blind: [{ on: true }],
    lamp: [{ on: true }],
    fan: [{ on: true, step: 3 }],
  });
  const scene = buildItemActions(rooms, evening);
  // Five items are chosen but four remain: `mute` has no action, and items without actions are
  // dropped.
  expect(scene).toHaveLength(4);
  // A fan that is turned on needs two actions, one for the level and one for the switch. Step 3 of
  // 9 comes out as 33.
  expect(toLines(actionsOf(scene))).toEqual([
    'ac POWER_OFF',
    'blind cart_up',
    'lamp 1',
    'fan level 1 33',
    'fan 1 33',
  ]);

  const day = choices({
    ac: [{ on: true, time: '08:00' }],
    blind: [
      { on: true, time: '07:30' },
      { on: false, time: '19:00' },
    ],
    lamp: [{ on: true, time: '07:45' }],
  });
  const routine = buildItemActions(rooms, day, days);
  expect(routine).toHaveLength(3);
  const actions = actionsOf(routine);
  // Order follows rooms, items and settings, not the clock, so 19:00 stands before 7:45. Minutes
  // are plain numbers here, hence `19:0`.
  expect(toLines(actions)).toEqual([
    'blind cart_up 7:30',
    'blind cart_down 19:0',
    'lamp 1 7:45',
    'ac POWER_ON 8:0',
  ]);
  expect(actions.every((one) => one.isRepeat && one.days === days)).toBe(true);
  // An action exactly at the start is allowed; with a start one minute later, the 07:30 opening of
  // the blind is too early.
  expect(findTooEarly(routine, '07:30')).toBeUndefined();
  expect(findTooEarly(routine, '07:31')).toMatchObject({ name: 'blind', room: 'Hall' });
});

// Columns are the title, the settings by item id and the days, undefined for a scene. In the
// routine the blind opens and closes at the same minute, so actions with equal times must stay
// separate.
it.each<[string, Record<string, ItemChoice['settings']>, number[] | undefined]>([
  [
    'scene',
    {
      blind: [{ on: false }],
      lamp: [{ on: false }],
      fan: [{ on: true, step: 6 }],
      light: [{ on: true }],
      ac: [{ on: true }],
    },
    undefined,
  ],
  [
    'scene with a colour',
    { light: [{ on: true, look: 'color', color_value: '#102030' }] },
    undefined,
  ],
  [
    'routine',
    {
      blind: [
        { on: true, time: '07:00' },
        { on: false, time: '07:00' },
      ],
      fan: [
        { on: true, step: 2, time: '07:00' },
        { on: false, step: 9, time: '09:05' },
      ],
      light: [
        { on: true, look: 'www', kelvin_value: 'K3000', kelvin_color: '#fa0', time: '07:00' },
        { on: false, time: '08:00' },
      ],
      ac: [{ on: false, time: '23:59' }],
    },
    [1],
  ],
])('restores all choices from the record of a %s', (_, chosen, days) => {
  // Builds actions, reads them back as a record and builds again. Comparing actions rather than
  // settings leaves room for restored settings in another form, as long as they do the same. Items
  // that were not chosen must stay out as well.
  const actions = actionsOf(buildItemActions(rooms, choices(chosen), days));
  const recorded = actionsByTarget(actions);
  expect(
    actionsOf(buildItemActions(rooms, (item) => recordedChoice(item, recorded, !!days), days)),
  ).toEqual(actions);
});

it('moves the actions at the start of a routine with it, and no others', () => {
  const actions = buildItemActions(
    rooms,
    choices({
      fan: [
        { on: true, step: 2, time: '06:30' },
        { on: false, time: '07:00' },
      ],
    }),
    [1],
  );
  const moved = moveWithStart(actionsOf(actions), '06:30', '08:05');
  // Turning on with a step makes two actions at 06:30, and both must move. The one at 07:00 stays,
  // although it now lies before the new start, so `findTooEarly` has to report it.
  expect(moved.map(timeOf)).toEqual(['08:05', '08:05', '07:00']);
  expect(findTooEarly([{ actions: moved }], '08:05')).toBeDefined();
});

it.each(['color', 'brightness', 'www'] as const)(
  'finds lights whose %s is still to be chosen, unless they are turned off',
  (look) => {
    // Without `days` the time in the setting is ignored, so the same choice serves for a scene and
    // a routine.
    const parts = (on: boolean, days?: number[]) =>
      buildItemActions(rooms, choices({ light: [{ on, look, time: '07:00' }] }), days);
    // The look is named but its value is absent. The room is empty because the light belongs to
    // `others`.
    expect(findMissingLook(parts(true))).toEqual({ name: 'light', room: '', look });
    expect(findMissingLook(parts(true, [1]))).toEqual({ name: 'light', room: '', look });
    expect(findMissingLook(parts(false))).toBeUndefined();
    expect(findMissingLook(parts(false, [1]))).toBeUndefined();
  },
);
