/*
 * Checks the texts that describe schedules in the list. Each case builds a sentence from a key and
 * its values, turns it into plain English with the test translations and compares it with the
 * expected words. The sentences are built while the table is being set up, before any of its tests
 * runs.
 */
import { translateToEnglish } from '../../test-english';
import { levelToPercent } from '../core/utils/colours';
import { toPlainText } from '../core/utils/sentences';
import { ScheduleArgs, ScheduleRecord } from '../core/model/schedule';
import { ScheduleTargetKind } from './schedule-draft';
import { daysText, scheduleSentence } from './schedule-sentence';

/**
 * The record holds `args` and `ir_state` alone, hence the cast. Without `steps`, a dimmer counts
 * as having 5 steps.
 */
const sentence = (
  kind: ScheduleTargetKind,
  args?: ScheduleArgs,
  ir_state?: boolean,
  steps?: number,
) =>
  toPlainText(
    scheduleSentence({ args, ir_state } as ScheduleRecord, kind, steps, translateToEnglish),
    translateToEnglish,
  );

// A `dimm_value` of 99 is the top step however many there are: 5 of 5, or 10 of 10. A white level
// of 153 out of 255 is 60%.
it.each<[string, string]>([
  [sentence('switch', { act_type: 'switch', switch_state: 1 }), 'Turn ON'],
  [sentence('switch', { act_type: 'regulate', dimm_value: 99 }), 'Regulate/Dim 5'],
  [sentence('switch', { act_type: 'regulate', dimm_value: 99 }, false, 10), 'Regulate/Dim 10'],
  [sentence('switch', { act_type: 'regulate', dimm_value: 10 }), 'Regulate/Dim 1'],
  [sentence('switch', { act_type: 'color', color_value: '#00ff00' }), 'Set Color Green'],
  [sentence('switch', { act_type: 'brightness', brightness_value: '153.00' }), 'Set White 60%'],
  [sentence('curtain', { act_type: 'curtain', curtain_action: 'cart_down' }), 'Close Curtain'],
  [sentence('curtain', { act_type: 'switch' }), 'Curtain'],
  [sentence('ir', undefined, true), 'Turn ON'],
  [sentence('ir', { switch_state: 1 }, false), 'Turn OFF'],
])('describes a schedule as "%s"', (said, expected) => expect(said).toBe(expected));

it('keeps the stored order of days', () => {
  expect([daysText([5, 1]), daysText([7]), daysText([])]).toEqual(['F M', 'Su', '']);
  // A missing level stays undefined and does not become 0, so that callers can tell it from a
  // light at its darkest.
  expect(['255', '128', 0, null].map(levelToPercent)).toEqual([100, 50, 0, undefined]);
});
