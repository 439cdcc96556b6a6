/*
 * Carries out the simulated cloud's timed work: schedules, scene schedules and reminders. A
 * callback on the platform's clock fires at each new minute, books its successor and then looks
 * for what is due. Actions are performed and recorded in world.runs, while reminders only send a
 * notification.
 */
import { perform } from './devices/action.ts';
import type { Platform } from './platform.ts';
import { switchOf } from './routes/records.ts';
import type { SceneAction } from './world.ts';

/** Lets the cloud look every minute for what is due. */
export function startAutomations(platform: Platform) {
  const nextMinute = () => {
    // Second 60 rolls over into the next minute: at 10:15:20 this books 10:16:00.
    platform.clock.at(new Date(platform.clock.now()).setSeconds(60, 0), () => {
      // Books the next minute first, so the chain goes on even while the cloud has no power.
      nextMinute();
      if (platform.power.cloud) runDue(platform);
    });
  };
  nextMinute();
  platform.whenReset.push(nextMinute);
}

function runDue(platform: Platform) {
  const { world, clock } = platform;
  const now = new Date(clock.now());
  // Hours and minutes may be stored as text. A missing one becomes NaN and matches no time.
  const isNow = ({ hour, mins }: { hour?: unknown; mins?: unknown }) =>
    Number(hour) === now.getHours() && Number(mins) === now.getMinutes();

  for (const schedule of world.schedules) {
    const isToday = !schedule.isRepeat || schedule.days.includes(now.getDay());
    if (!schedule.isActive || !isToday || !isNow(schedule)) continue;
    // A schedule without repetition is used up even if this run was cancelled.
    if (!schedule.isRepeat) schedule.isActive = false;
    // A schedule holds the brightness as the light takes it, a scene in percent.
    const brightness_value = Number(schedule.brightness_value) / 2.55;
    if (!schedule.is_cancelled) {
      run(platform, schedule._id, schedule.homeId, { ...schedule, brightness_value });
    }
    schedule.is_cancelled = false;
  }
  for (const { _id, homeId, isActive, days, actions } of world.scheduleScens) {
    if (!isActive || !days?.includes(now.getDay())) continue;
    for (const action of actions.filter(isNow)) run(platform, _id, homeId, action);
  }
  for (const reminder of world.reminders) {
    // Compares whole minutes, so a reminder for 10:15:40 is sent at 10:15:00.
    if (Math.floor(reminder.starttime / 60_000) !== Math.floor(clock.now() / 60_000)) continue;
    platform.notify(reminder.user, 'REMINDER', {
      superType: 'Reminder',
      notif_heading: 'Reminder',
      notif_message: `${String(reminder.programname)} starts now`,
      reminder: { ...reminder, wd_id: reminder.device_id },
      epg_reminder_id: reminder._id,
    });
  }
}

/** Carries out a timed action and keeps what became of it. */
function run(platform: Platform, of: string, home: string, action: SceneAction) {
  const { runs } = platform.world;
  const success = perform(platform, home, action, 'Schedule');
  // An action without a known switch is still recorded, just without the switch's name.
  const { output } = switchOf(platform.world, action.switch_appliance_id ?? action.id) ?? {};
  runs.push({
    _id: `run${runs.length + 1}`,
    of,
    action_time: new Date(platform.clock.now()).toISOString(),
    success,
    ...(!success && { fail_reason: 'Device is not connected' }),
    action: [action.switch_state, action.curtain_action, action.power_set, action.ir_action].some(
      (to) => [1, 'cart_up', 'ON', 'POWER_ON'].includes(to as string),
    ),
    ...(output && { switch_appliance_id: { _id: output._id, name: output.name } }),
  });
}
