/*
 * Checks how a chosen state becomes scene or routine actions and how such actions are read back or
 * grouped. The fixtures share one target device. Passing `time` makes a case a routine; leaving it
 * out makes it a scene, which can need more actions for the same choice.
 */
import { SwitchAppliance } from '../model/device';
import { IrAppliance } from '../model/infrared';
import {
  toSwitchChoice,
  curtainAction,
  remoteAction,
  switchActions,
  SwitchChoice,
} from './scene-actions';
import { actionsByTarget } from './scenes';

const target = { UDid: 'ud-1', device: 'wd-1', room_id: 'R' };
const time = { hour: 7, mins: 5, days: [1, 2] };
/**
 * Without `dimming_steps` in `more`, `switchActions` assumes 5 steps.
 */
const switchRecord = (switch_type: string, more = {}) =>
  ({ _id: 'S', name: 'Lamp', switch_no: 2, switch_type, UDid: 'ud-1', ...more }) as SwitchAppliance;
const fan = switchRecord('regulator', { dimming_steps: 9 });
const light = switchRecord('color');

/** Each action as a text: act_type, actionType, state and values. */
const summarise = (what: SwitchAppliance, choice: SwitchChoice, scheduled?: typeof time) =>
  switchActions(target, what, choice, scheduled).map((action) =>
    [
      action.act_type,
      action.actionType.replace('Action', ''),
      action.switch_state,
      action.dimm_value ?? action.color_value ?? action.brightness_value ?? action.kelvin_value,
      action.white_channel,
    ].join(' '),
  );

// The spaces at the end of the expected texts count: `join` turns an undefined value into an empty
// string, so a plain switch ends in two spaces. Step 2 of 5 gives 40, while the top step gives 99.
// For a light that is on, a scene needs a switch action and a look action, but a routine has a
// single action that carries both.
it.each<[string, SwitchAppliance, SwitchChoice, typeof time | undefined, string[]]>([
  ['a switch', switchRecord('toggle'), { on: true }, undefined, ['switch switch 1  ']],
  [
    'a dimmer, level first',
    switchRecord('regulator'),
    { on: true, step: 2 },
    undefined,
    ['regulate switch 1 40 ', 'switch switch 1 40 '],
  ],
  [
    'a dimmer off',
    switchRecord('regulator'),
    { on: false, step: 5 },
    time,
    ['switch switch 0 99 '],
  ],
  ['a dimmer without a chosen level', fan, { on: false }, undefined, ['switch switch 0  ']],
  [
    'a colour',
    light,
    { on: true, look: 'color', color_value: '#ff0000', brightness_value: 9 },
    undefined,
    ['switch switch 1 #ff0000 ', 'color color 1 #ff0000 '],
  ],
  ['a light that is only switched on', light, { on: true }, undefined, ['switch switch 1  ']],
  [
    'a light off',
    light,
    { on: false, look: 'www', kelvin_value: 'K3000' },
    undefined,
    ['switch switch 0 K3000 '],
  ],
  [
    "a routine's white",
    light,
    { on: true, look: 'brightness', brightness_value: 60 },
    time,
    ['switch brightness 1 60 1'],
  ],
  [
    "a routine's colour",
    light,
    { on: true, look: 'color', color_value: '#00ff00' },
    time,
    ['switch color 1 #00ff00 0'],
  ],
])('creates actions for %s', (_, what, choice, scheduled, actions) => {
  expect(summarise(what, choice, scheduled)).toEqual(actions);
});

it('converts actions back to the choice', () => {
  const choices: [SwitchAppliance, SwitchChoice][] = [
    [fan, { on: true, step: 6 }],
    [fan, { on: false, step: 3 }],
    [light, { on: true }],
    [light, { on: true, look: 'www', kelvin_value: 'K3000', kelvin_color: '#ffaa00' }],
  ];
  for (const [what, choice] of choices) {
    // The 9 has to match the `dimming_steps` of `fan`, since a stored level does not tell how many
    // steps the dimmer has. The light has no level, so it ignores the number.
    expect(toSwitchChoice(switchActions(target, what, choice), 9)).toEqual(choice);
    const timed = switchActions(target, what, choice, time);
    // A routine is read back from one action. For the dimmer that is on, the list is "regulate"
    // then "switch", so the search from the end finds the permitted one.
    expect(toSwitchChoice([timed.findLast(({ act_type }) => act_type !== 'regulate')!], 9)).toEqual(
      choice,
    );
  }
});

it('adds the power state of an air conditioner only in routines', () => {
  const remote: IrAppliance = {
    _id: 'ac',
    name: 'AC',
    type: 'Air Conditioner',
    room_id: { _id: 'R', name: 'Hall' },
    paired_ud: { _id: 'ud-9', wd_id: 'wd-9' },
  };
  // `toEqual` also proves that `func` and `power_set` are absent, which `toMatchObject` would let
  // pass.
  expect(remoteAction(remote, false)).toEqual({
    UDid: 'ud-9',
    device: 'wd-9',
    room_id: 'R',
    actionType: 'irAction',
    ir_appliance_id: 'ac',
    ir_appliance: 'ac',
    ir_action: 'POWER_OFF',
  });
  const power = { ir_action: 'POWER_OFF', func: 'POWER OFF', power_set: 'OFF' };
  expect(remoteAction(remote, false, time)).toMatchObject({ ...power, ...time, isRepeat: true });
  expect(remoteAction({ ...remote, paired_ud: null }, true)).toBeUndefined();
});

it('separates a curtain’s actions from those of switches on the same device', () => {
  // The fan and the curtain share the device `ud-1`, so grouping by device alone would mix all
  // four actions. The fan gives two actions, grouped under its own id `S`.
  const actions = [
    ...switchActions(target, fan, { on: true, step: 1 }),
    curtainAction(target, 'cart_up'),
    curtainAction(target, 'cart_down', time),
  ];
  const { switches, curtains } = actionsByTarget(actions);
  expect([switches.get('S')?.length, curtains.get('ud-1')?.length]).toEqual([2, 2]);
  // The last two are the curtain's: first the scene action, then the routine's.
  const types = actions.slice(-2).map((one) => [one.switch_state, one.schedule_scene_type]);
  expect(types).toEqual([
    [0, null],
    [null, 'curtain'],
  ]);
});
