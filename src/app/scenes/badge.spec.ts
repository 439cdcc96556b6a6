/*
 * Checks badgeOf through one line of text per case: the translated label, then "lit" if on, then
 * the ring's colour and width.
 */
import { translateToEnglish } from '../../test-english';
import { SceneAction } from '../core/model/scene';
import { toPlainText } from '../core/utils/sentences';
import { badgeOf } from './badge';

// The act_type decides which values count: a plain switch ignores its dimm_value of 40 and its
// colour, and a curtain ignores switch_state. A brightness of 80 gives a ring of 80 / 10 = 8, and
// a level of 100 / 3 is rounded to 33.
it.each<[Partial<SceneAction>, string]>([
  [{ actionType: 'irAction', ir_action: 'POWER_ON' }, 'ON lit'],
  [{ actionType: 'irAction', ir_action: 'POWER_OFF' }, 'OFF'],
  [{ actionType: 'curtainAction', act_type: 'curtain', curtain_action: 'cart_up' }, 'OPEN lit'],
  [{ act_type: 'curtain', curtain_action: 'cart_down', switch_state: 0 }, 'CLOSE'],
  [{ act_type: 'switch', switch_state: 1, dimm_value: 40 }, 'ON lit'],
  [{ act_type: 'regulate', switch_state: 1, dimm_value: 100 / 3 }, '33 % lit'],
  [{ act_type: 'regulate', switch_state: 1 }, 'ON lit'],
  [
    { act_type: 'color', actionType: 'brightnessAction', switch_state: 1, brightness_value: 80 },
    '80% lit rgb(255 255 255 / 45%) 8',
  ],
  [
    { act_type: 'color', actionType: 'colorAction', switch_state: 1, color_value: '#102030' },
    'ON lit #102030 4',
  ],
  [
    { act_type: 'color', actionType: 'tempAction', switch_state: 1, kelvin_color: '#ffaa00' },
    'ON lit #ffaa00 4',
  ],
  [
    { act_type: 'switch', actionType: 'colorAction', switch_state: 0, color_value: '#123456' },
    'OFF',
  ],
])('shows %j as %s', (action, shown) => {
  const { text, percent, isOn, ring } = badgeOf(action as SceneAction);
  // Absent parts add nothing, so a ring or "lit" that should not be there also fails the
  // comparison.
  const parts = [
    toPlainText({ key: text, values: { percent } }, translateToEnglish),
    ...(isOn ? ['lit'] : []),
    ...(ring ? [ring.colour, ring.widthPx] : []),
  ];
  expect(parts.join(' ')).toBe(shown);
});
