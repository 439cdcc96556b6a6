/*
 * Runs schedules and routines on the platform's clock, minute by minute, and warns the home's
 * members five minutes before a schedule. Each tick books the next one and, if the cloud has
 * power, checks every schedule against two times: now and the time of the notice. Timed actions go
 * through runTimedAction, which operates the device and appends the outcome to world.runs.
 */
import { runAction } from '../devices/actions.ts';
import type { Platform } from '../platform.ts';
import { findSwitch } from '../routes/serialize.ts';
import type { Schedule, SceneAction } from '../world.ts';

const minuteMs = 60_000;
const noticeLeadMs = 5 * minuteMs;

/** Runs due schedules and routines every minute. */
export function startScheduler(platform: Platform) {
  const scheduleNextMinute = () => {
    // Not by `setSeconds`: when clocks go back, it would return to the first of the two equal hours.
    const nextMinute = (Math.floor(platform.clock.now() / minuteMs) + 1) * minuteMs;
    // Adding 1 to the whole minutes makes the time later than now even on an exact minute: at
    // 10:15:00 it is 10:16:00, so no minute runs twice.
    platform.clock.runAt(nextMinute, () => {
      scheduleNextMinute();
      if (platform.power.cloud) runDueActions(platform);
    });
  };
  scheduleNextMinute();
  platform.resetListeners.push(scheduleNextMinute);
}

function runDueActions(platform: Platform) {
  const { world, clock } = platform;
  const now = new Date(clock.now());
  const noticeTime = new Date(clock.now() + noticeLeadMs);
  const isTimeOf = (date: Date, { hour, mins }: { hour?: unknown; mins?: unknown }) =>
    Number(hour) === date.getHours() && Number(mins) === date.getMinutes();
  // The weekday is taken from the date passed in. A schedule for Monday 00:02 is therefore
  // announced on Sunday at 23:57.
  const isDue = (schedule: Schedule, date: Date) =>
    schedule.isActive &&
    isTimeOf(date, schedule) &&
    (!schedule.isRepeat || schedule.days.includes(date.getDay()));

  for (const schedule of world.schedules) {
    if (isDue(schedule, noticeTime)) announceSchedule(platform, schedule, noticeTime);
    if (!isDue(schedule, now)) continue;
    // A one-time schedule ends here whether it runs or was cancelled.
    if (!schedule.isRepeat) schedule.isActive = false;
    // Schedules store the brightness from 0 to 255, scenes in percent.
    const brightness_value = Number(schedule.brightness_value) / 2.55;
    if (!schedule.is_cancelled) {
      runTimedAction(platform, schedule._id, schedule.homeId, { ...schedule, brightness_value });
    }
    // Cancelling skips a single run: a repeating schedule runs again on its next day.
    schedule.is_cancelled = false;
  }
  for (const { _id, homeId, isActive, days, actions } of world.scheduleScens) {
    if (!isActive || !days?.includes(now.getDay())) continue;
    for (const action of actions.filter((one) => isTimeOf(now, one)))
      runTimedAction(platform, _id, homeId, action);
  }
}

/** Notifies the home's members before a schedule runs, so that they can cancel it. */
function announceSchedule(
  platform: Platform,
  { _id, homeId, id, UDid, hour, mins }: Schedule,
  runTime: Date,
) {
  const { world } = platform;
  // Prefers the name of the switch, then that of the device; the heading falls back to 'Schedule'.
  const name =
    findSwitch(world, id)?.output.name ??
    world.devices.find((one) => one._id === UDid)?.device_name;
  const time = [hour, mins].map((part) => String(part).padStart(2, '0')).join(':');
  platform.notifyHome(homeId, 'SCHEDULE', {
    superType: 'Schedules',
    notif_heading: name ?? 'Schedule',
    notif_message: `The schedule of ${time} is about to run`,
    schedule: { scheduleId: _id, action_time: runTime.toISOString() },
  });
}

/** Whether an action turns something on. */
function turnsOn(action: SceneAction) {
  const { switch_state, curtain_action, ir_state, ir_action, actionType, dimm_value } = action;
  if (actionType === 'curtainAction') return curtain_action === 'cart_up';
  if (actionType === 'irAction') return ir_state === true || ir_action === 'POWER_ON';
  // A numeric switch state decides before the level. Without one, a level of 0 means off, and a
  // missing level counts as on.
  return typeof switch_state === 'number' ? switch_state === 1 : dimm_value !== 0;
}

/** Runs a timed action and adds the result to the history. */
function runTimedAction(
  platform: Platform,
  automationId: string,
  home: string,
  action: SceneAction,
) {
  const { runs } = platform.world;
  // Overrides fields in a copy, so the stored action stays unchanged.
  const runWith = (more = {}) => runAction(platform, home, { ...action, ...more }, 'Schedule');
  // A dimmer level alone does not turn the output on.
  const success =
    runWith() &&
    (action.act_type !== 'regulate' || runWith({ act_type: 'switch', switch_state: 1 }));
  // Stays empty if no switch matches, and the entry then omits it.
  const { output } = findSwitch(platform.world, action.switch_appliance_id ?? action.id) ?? {};
  runs.push({
    _id: `run${runs.length + 1}`,
    of: automationId,
    action_time: new Date(platform.clock.now()).toISOString(),
    success,
    ...(!success && { fail_reason: 'Device is not connected' }),
    action: turnsOn(action),
    ...(output && { switch_appliance_id: { _id: output._id, name: output.name } }),
  });
}
