/*
 * Compares the sentences made for actions, motion sensors and failed requests with their English
 * wording. Action sentences are HTML with highlighted values, so names in them must come out
 * escaped. `toPhrases` is tested apart from these, with a template of its own that is split into
 * plain and emphasised parts.
 */
import { translateToEnglish } from '../../../test-english';
import {
  constructActionString,
  errMessageHelper,
  motionToast,
  toPhrases,
  ShownAction,
} from './sentences';

const lit = (text: string | number) => `<span class="txt-orange">${text}</span>`;
const app = { name: 'Fan' };
const room = { room_name: 'Hall' };

describe('constructActionString', () => {
  // A speed falls back to 1 if neither `sw_dimm` nor `switch_value` is given, but a `switch_value`
  // of 0 stays 0. An unknown type gives an empty sentence that still counts as clear.
  it.each<[ShownAction, string]>([
    [{ type: 'scene', scene: { sceneName: 'Night' } }, `Play the scene ${lit('Night')}`],
    [{ type: 'switch', app, room, switch_value: 1 }, `Turn ${lit('ON')} Fan in Hall`],
    [{ type: 'switch', app, switch_value: false }, `Turn ${lit('OFF')} Fan`],
    [{ type: 'regulate', app, room, sw_dimm: 3 }, `Set speed to ${lit(3)} on Fan in Hall`],
    [{ type: 'regulate', app }, `Set speed to ${lit(1)} on Fan`],
    [{ type: 'regulate', app, switch_value: 0 }, `Set speed to ${lit(0)} on Fan`],
    [{ type: 'ir', ir_action: 'POWER ON', app }, `${lit('POWER ON')} Fan`],
    [{ type: 'curtain', curtain_action: 'cart_up', room }, `${lit(' OPEN ')} curtain in Hall`],
    [{ type: 'curtainAction', curtain: { device_name: 'Blind' } }, `${lit(' CLOSE ')} blind`],
    [
      { type: 'notification', notification_heading: 'Hi' },
      `Get a ${lit(' Notification ')} saying, "Hi"`,
    ],
    [{ type: 'other' }, ''],
  ])('describes %j', (action, sentence) => {
    expect(constructActionString(action, translateToEnglish)).toEqual({
      action_str: sentence,
      clear: true,
      action,
    });
  });

  it('sets a missing temperature in the action, as the editor saves it', () => {
    const action: ShownAction = { type: 'ir', ir_action: 'temp', app };
    expect(constructActionString(action, translateToEnglish).action_str).toContain(lit(22));
    // The default is written into the action that was passed in, not just into the sentence.
    expect(action.ir_action_value).toBe(22);
  });

  it('reports an infrared action with an unknown key as incomplete', () => {
    const action = { type: 'ir', ir_action: 'MUTE', app };
    expect(constructActionString(action, translateToEnglish)).toMatchObject({
      action_str: '',
      clear: false,
    });
  });

  it('escapes HTML in names', () => {
    // All in lower case, since the sentence for a curtain can lowercase its name, as 'Blind'
    // became 'blind' above, and `toContain` minds the case.
    const name = `<img src=x onerror="alert('1')"> & co`;
    const actions: ShownAction[] = [
      { type: 'switch', app: { name }, room: { room_name: name } },
      { type: 'scene', scene: { sceneName: name } },
      { type: 'curtain', curtain: { device_name: name } },
      { type: 'notification', notification_heading: name },
    ];
    for (const action of actions) {
      const shown = document.createElement('p');
      // Parsing the sentence as HTML shows whether the name stayed text.
      shown.innerHTML = constructActionString(action, translateToEnglish).action_str;
      expect(shown.querySelector('img')).toBeNull();
      expect(shown.textContent).toContain(name);
    }
  });
});

it('inserts values unchanged, even if they look like placeholders or tags', () => {
  // Looks like a placeholder for which a value, 'Hall', exists, so a second round of replacing
  // would show up.
  const name = '{{room}} <b>x</b>';
  const text = { key: 'any', values: { name, room: 'Hall' }, state: 'on' } as const;
  expect(toPhrases(text, () => '{{ name }} is <b>{{name}}</b>')).toEqual([
    `${name} is `,
    { word: name, state: 'on' },
  ]);
});

// Minutes are rounded up, so 10 seconds count as 1 and 61 as 2; a time in the future counts as
// just now.
it.each([
  ['detected', 0, 'Motion detected just now'],
  ['detected', 10, 'Motion detected 1 mins ago'],
  ['detected', -90, 'Motion detected just now'],
  ['not_detected', 0, 'No motion detected now'],
  ['not_detected', 61, 'No motion detected since 2 mins'],
  ['unreachable', undefined, 'motion sensor is unreachable'],
  ['detected', undefined, ''],
])('describes a motion sensor that is %s for %s seconds', (state, seconds, text) => {
  // Freezes the clock, so that the age of the report is exactly the given seconds.
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  const since = seconds === undefined ? undefined : Date.now() - seconds * 1000;
  expect(motionToast(state, since, translateToEnglish)).toBe(text);
  vi.useRealTimers();
});

// A `message` is quoted and a textual `err` is not; an object as `err` gives way to the fallback.
// A body that is no JSON also loses the title of its status, so 424 shows 'Sorry!'.
it.each([
  [{ status: 409, _body: '{"message":"Taken","head":"Name"}' }, '"Name"', '"Taken"'],
  [{ status: 424, _body: '{"err":"No answer"}' }, 'Device Unreachable', 'No answer'],
  [{ status: 400, _body: '{"err":{"code":7}}' }, 'Bad Request', 'Unknown Error Occured'],
  [{ status: 424, _body: '<html>' }, 'Sorry!', 'Unknown Error Occured'],
  [{ status: 0, error: {} }, 'Sorry!', 'Unknown Error Occured'],
])('describes the failure %j', (failure, head, msg) => {
  expect(errMessageHelper(failure, translateToEnglish)).toEqual({ head, msg });
});
