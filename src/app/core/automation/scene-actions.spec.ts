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

const doer = { UDid: 'ud-1', device: 'wd-1', room_id: 'R' };
const due = { hour: 7, mins: 5, days: [1, 2] };
const output = (switch_type: string, more = {}) =>
  ({ _id: 'S', name: 'Lamp', switch_no: 2, switch_type, UDid: 'ud-1', ...more }) as SwitchAppliance;
const fan = output('regulator', { dimming_steps: 9 });
const light = output('color');

/** In short: act_type, actionType, state and values of each action. */
const made = (what: SwitchAppliance, choice: SwitchChoice, at?: typeof due) =>
  switchActions(doer, what, choice, at).map((action) =>
    [
      action.act_type,
      action.actionType.replace('Action', ''),
      action.switch_state,
      action.dimm_value ?? action.color_value ?? action.brightness_value ?? action.kelvin_value,
      action.white_channel,
    ].join(' '),
  );

it.each<[string, SwitchAppliance, SwitchChoice, typeof due | undefined, string[]]>([
  ['a switch', output('toggle'), { on: true }, undefined, ['switch switch 1  ']],
  [
    'a dimmer, level first',
    output('regulator'),
    { on: true, step: 2 },
    undefined,
    ['regulate switch 1 40 ', 'switch switch 1 40 '],
  ],
  ['a dimmer off', output('regulator'), { on: false, step: 5 }, due, ['switch switch 0 99 ']],
  ['a dimmer whose level nobody chose', fan, { on: false }, undefined, ['switch switch 0  ']],
  [
    'a colour',
    light,
    { on: true, look: 'color', color_value: '#ff0000', brightness_value: 9 },
    undefined,
    ['switch switch 1 #ff0000 ', 'color color 1 #ff0000 '],
  ],
  ['a light that is only on', light, { on: true }, undefined, ['switch switch 1  ']],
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
    due,
    ['switch brightness 1 60 1'],
  ],
  [
    "a routine's colour",
    light,
    { on: true, look: 'color', color_value: '#00ff00' },
    due,
    ['switch color 1 #00ff00 0'],
  ],
])('turns %s into actions', (_, what, choice, at, actions) => {
  expect(made(what, choice, at)).toEqual(actions);
});

it('gives back the choice that an action was made of', () => {
  const choices: [SwitchAppliance, SwitchChoice][] = [
    [fan, { on: true, step: 6 }],
    [fan, { on: false, step: 3 }],
    [light, { on: true }],
    [light, { on: true, look: 'www', kelvin_value: 'K3000', kelvin_color: '#ffaa00' }],
  ];
  for (const [what, choice] of choices) {
    expect(toSwitchChoice(switchActions(doer, what, choice), 9)).toEqual(choice);
    const timed = switchActions(doer, what, choice, due);
    expect(toSwitchChoice([timed.findLast(({ act_type }) => act_type !== 'regulate')!], 9)).toEqual(
      choice,
    );
  }
});

it('names an air conditioner by its own id, and its power once more in routines', () => {
  const remote: IrAppliance = {
    _id: 'ac',
    name: 'AC',
    type: 'Air Conditioner',
    room_id: { _id: 'R', name: 'Hall' },
    paired_ud: { _id: 'ud-9', wd_id: 'wd-9' },
  };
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
  expect(remoteAction(remote, false, due)).toMatchObject({ ...power, ...due, isRepeat: true });
  expect(remoteAction({ ...remote, paired_ud: null }, true)).toBeUndefined();
});

it("keeps a curtain's way apart from the switches on the same device", () => {
  const actions = [
    ...switchActions(doer, fan, { on: true, step: 1 }),
    curtainAction(doer, 'cart_up'),
    curtainAction(doer, 'cart_down', due),
  ];
  const { switches, curtains } = actionsByTarget(actions);
  expect([switches.get('S')?.length, curtains.get('ud-1')?.length]).toEqual([2, 2]);
  const types = actions.slice(-2).map((one) => [one.switch_state, one.schedule_scene_type]);
  expect(types).toEqual([
    [0, null],
    [null, 'curtain'],
  ]);
});
