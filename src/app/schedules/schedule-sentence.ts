/*
 * Turns a stored schedule into a translation key with the values for it, so that the list can
 * render the row in the user's language. The kind of action decides first, then the kind of
 * appliance; whatever is left is described as turning on or off. The order of these tests matters,
 * since a curtain's schedule may carry an action that would otherwise read as a switch's.
 */
import { fromDimmVal } from '../core/devices/dimmer';
import { colourName, levelToPercent } from '../core/utils/colours';
import { SentenceText } from '../core/utils/sentences';
import { weekDays } from '../core/language/localized-time';
import { ScheduleRecord } from '../core/model/schedule';
import { ScheduleTargetKind } from './schedule-draft';

/** The dimmer step that a schedule sets, if any. */
export const dimmerStepOf = ({ args }: ScheduleRecord, dimming_steps?: number | null) =>
  args?.dimm_value ? fromDimmVal(args.dimm_value, dimming_steps ?? 5) : undefined;

/** Whether the schedule turns the appliance on. */
export const isTurnedOn = ({ ir_state, args }: ScheduleRecord, kind: ScheduleTargetKind) =>
  kind === 'ir' ? !!ir_state : !!args?.switch_state;

/** Abbreviates days of the week; Sunday is 0 or 7. */
export const daysText = (days: readonly number[]) =>
  days.map((day) => weekDays()[day % 7]?.letters).join(' ');

/**
 * A missing or unlisted action finds nothing here, and the sentence then names the curtain without
 * a direction.
 */
const curtainTexts: Partial<Record<string, string>> = {
  cart_up: 'ScheduleSentence.openCurtain',
  cart_down: 'ScheduleSentence.closeCurtain',
};

/** Describes what a schedule does, for its row in the list. */
export function scheduleSentence(
  schedule: ScheduleRecord,
  kind: ScheduleTargetKind,
  dimming_steps: number | undefined,
  translate: (key: string) => string,
): SentenceText {
  // A schedule may have no `args`, as an air conditioner's can; then none of the cases below
  // applies and `ir_state` decides at the end.
  const { act_type, color_value, brightness_value, curtain_action } = schedule.args ?? {};
  if (act_type === 'regulate') {
    const step = dimmerStepOf(schedule, dimming_steps);
    // A `dimm_value` that is missing or 0 gives no step, so the sentence leaves the number out.
    return step
      ? { key: 'ScheduleSentence.regulateTo', values: { step }, state: 'on' }
      : { key: 'ScheduleSentence.regulate' };
  }
  // The kind is tested too, because a curtain's schedule with `act_type` 'switch' would otherwise
  // be said to turn off.
  if (act_type === 'curtain' || kind === 'curtain')
    return { key: curtainTexts[curtain_action ?? ''] ?? 'ScheduleSentence.curtain' };
  if (act_type === 'color') {
    // The name of a colour is itself a translation key, so it is translated before it becomes a
    // value of the sentence.
    const colour = color_value ? translate(colourName(color_value)) : '';
    return { key: 'ScheduleSentence.color', values: { colour } };
  }
  if (act_type === 'brightness') {
    // '153.00' gives 60; without a level the row says 0.
    const percent = levelToPercent(brightness_value) ?? 0;
    return { key: 'ScheduleSentence.white', values: { percent } };
  }
  // For an air conditioner `ir_state` alone counts: with `switch_state` 1 and `ir_state` false it
  // says off.
  return isTurnedOn(schedule, kind)
    ? { key: 'ScheduleSentence.turnOn', state: 'on' }
    : { key: 'ScheduleSentence.turnOff', state: 'off' };
}
