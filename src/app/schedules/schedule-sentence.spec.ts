import { translateToEnglish } from '../../test-english';
import { levelToPercent } from '../core/utils/colours';
import { toPlainText } from '../core/utils/sentences';
import { ScheduleArgs, ScheduleRecord } from '../core/model/schedule';
import { ScheduleTargetKind } from './schedule-draft';
import { daysText, scheduleSentence } from './schedule-sentence';

const words = (kind: ScheduleTargetKind, args?: ScheduleArgs, ir_state?: boolean, steps?: number) =>
  toPlainText(
    scheduleSentence({ args, ir_state } as ScheduleRecord, kind, steps, translateToEnglish),
    translateToEnglish,
  );

it.each<[string, string]>([
  [words('switch', { act_type: 'switch', switch_state: 1 }), 'Turn ON'],
  [words('switch', { act_type: 'regulate', dimm_value: 99 }), 'Regulate/Dim 5'],
  [words('switch', { act_type: 'regulate', dimm_value: 99 }, false, 10), 'Regulate/Dim 10'],
  [words('switch', { act_type: 'regulate', dimm_value: 10 }), 'Regulate/Dim 1'],
  [words('switch', { act_type: 'color', color_value: '#00ff00' }), 'Set Color Green'],
  [words('switch', { act_type: 'brightness', brightness_value: '153.00' }), 'Set White 60%'],
  [words('curtain', { act_type: 'curtain', curtain_action: 'cart_down' }), 'Close Curtain'],
  [words('curtain', { act_type: 'switch' }), 'Curtain'],
  [words('ir', undefined, true), 'Turn ON'],
  [words('ir', { switch_state: 1 }, false), 'Turn OFF'],
])('says "%s"', (said, expected) => expect(said).toBe(expected));

it('names the days in the order in which they are stored', () => {
  expect([daysText([5, 1]), daysText([7]), daysText([])]).toEqual(['F M', 'Su', '']);
  expect(['255', '128', 0, null].map(levelToPercent)).toEqual([100, 50, 0, undefined]);
});
