/*
 * Checks the phrases that describe a schedule in the list, joined into one string for each case,
 * and the texts for days and white levels.
 */
import { whitePercent } from '../core/help/colours';
import { ScheduleArgs, ScheduleRecord } from '../core/model/schedule';
import { ScheduledKind } from './schedule-plan';
import { daysText, wordsOf } from './schedule-words';

/**
 * Only a switch is given a name, so only its texts begin with "Fan: ". The stub for translations
 * looks up the part of the key after the dot, so 'DisplaySchedulePage.turn' gives "Turn"; a key it
 * does not list gives undefined.
 */
const words = (kind: ScheduledKind, args?: ScheduleArgs, ir_state?: boolean, steps?: number) =>
  wordsOf(
    { args, ir_state } as ScheduleRecord,
    kind,
    { name: kind === 'switch' ? 'Fan' : undefined, dimming_steps: steps },
    (key) => ({ turn: 'Turn', regulate: 'Regulate/Dim' })[key.split('.')[1]!]!,
  )
    .map((phrase) => (typeof phrase === 'string' ? phrase : phrase.word))
    .join('');

it.each<[string, string]>([
  [words('switch', { act_type: 'switch', switch_state: 1 }), 'Fan: Turn ON'],
  [words('switch', { act_type: 'regulate', dimm_value: 99 }), 'Fan: Regulate/Dim 5'],
  [words('switch', { act_type: 'regulate', dimm_value: 99 }, false, 10), 'Fan: Regulate/Dim 10'],
  [words('switch', { act_type: 'regulate', dimm_value: 10 }), 'Fan: Regulate/Dim 1'],
  [words('curtain', { act_type: 'curtain', curtain_action: 'cart_down' }), 'Close Curtain'],
  [words('curtain', { act_type: 'switch' }), 'Curtain'],
  [words('ir', undefined, true), 'Turn ON'],
  [words('ir', { switch_state: 1 }, false), 'Turn OFF'],
])('says "%s"', (said, expected) => expect(said).toBe(expected));

// Both 0 and 7 stand for Sunday, and the days are not sorted: [5, 1] stays "F M".
it('names the days in the order in which they are stored', () => {
  expect([daysText([5, 1]), daysText([7]), daysText([])]).toEqual(['F M', 'Su', '']);
  expect(['255', '128', 0, null].map(whitePercent)).toEqual([100, 50, 0, undefined]);
});
