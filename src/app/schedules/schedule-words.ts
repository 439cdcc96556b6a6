import { fromDimmVal } from '../core/devices/dimmer';
import { Phrase } from '../core/help/sentences';
import { ScheduleRecord } from '../core/model/schedule';
import { ScheduledKind } from './schedule-plan';

/** The step of a schedule that dims; undefined when it has none. */
export const stepOf = ({ args }: ScheduleRecord, dimming_steps?: number | null) =>
  args?.dimm_value ? fromDimmVal(args.dimm_value, dimming_steps ?? 5) : undefined;

/** Whether an appliance will be on. */
export const turnsOn = ({ ir_state, args }: ScheduleRecord, kind: ScheduledKind) =>
  kind === 'ir' ? !!ir_state : !!args?.switch_state;

/** How people call the ways of a curtain. */
export const curtainWays: Record<string, string | undefined> = {
  cart_up: 'Open',
  cart_down: 'Close',
};

const dayLetters = ['Su', 'M', 'T', 'W', 'Th', 'F', 'Sa', 'Su'];
export const daysText = (days: readonly number[]) => days.map((day) => dayLetters[day]).join(' ');

/** What a schedule does, for its row in the list; a light's look is shown behind it. */
export function wordsOf(
  schedule: ScheduleRecord,
  kind: ScheduledKind,
  { name, dimming_steps }: { name?: string | undefined; dimming_steps?: number | undefined },
  say: (key: string) => string,
): Phrase[] {
  const who = name ? [`${name}: `] : [];
  const { act_type, curtain_action } = schedule.args ?? {};
  if (act_type === 'regulate') {
    const step = stepOf(schedule, dimming_steps);
    const level: Phrase[] = step ? [{ word: String(step), as: 'on' }] : [];
    return [...who, { word: say('DisplaySchedulePage.regulate') }, ' ', ...level];
  }
  if (act_type === 'curtain' || kind === 'curtain') {
    const way = curtainWays[curtain_action ?? ''];
    return [...who, { word: way ? `${way} Curtain` : 'Curtain' }];
  }
  if (act_type === 'color' || act_type === 'brightness') return who;
  const on = turnsOn(schedule, kind);
  const state: Phrase = { word: on ? 'ON' : 'OFF', as: on ? 'on' : 'off' };
  return [...who, { word: say('DisplaySchedulePage.turn') }, ' ', state];
}
