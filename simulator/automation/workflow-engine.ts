/*
 * Turns device changes into workflow runs and notifications. A listener on the platform ignores
 * changes that could not reach the cloud, sends sensor notifications at once and puts each
 * triggered workflow on the simulator's clock. When that task is due, the workflow's actions are
 * carried out in order and their results are added to `world.runs`. Conditions and hours are
 * checked when the change arrives, not again when the run starts.
 */
import { runAction } from '../devices/actions.ts';
import type { DeviceChange, Platform } from '../platform.ts';
import { findRoomIdAndName, findSwitch } from '../routes/serialize.ts';
import type { SceneAction, Workflow, WorkflowAction, WorkflowGroup } from '../world.ts';

/**
 * The delay before a workflow runs; without it, two workflows that trigger each other would never
 * end.
 */
const reactionDelayMs = 1000;

/** Workflows name some sensors differently from the devices' reports. */
const reportedNames: Record<string, string> = { humid: 'hum', light: 'lux' };
const comparisons: Record<string, (value: number, limit: number) => boolean> = {
  above: (value, limit) => value > limit,
  below: (value, limit) => value < limit,
  equal: (value, limit) => value === limit,
};

/** Runs workflows and sends notifications when a device reports a change. */
export function startWorkflowEngine(platform: Platform) {
  platform.changeListeners.push((change) => {
    // A change that arrives while the cloud is off or the device is offline is dropped, not
    // queued, so it cannot trigger anything later.
    if (!platform.power.cloud || !platform.isConnected(change.device)) return;
    notifySensorEvent(platform, change);
    for (const workflow of platform.world.workflows)
      if (isTriggered(platform, workflow, change))
        platform.clock.runAt(platform.clock.now() + reactionDelayMs, () =>
          runWorkflow(platform, workflow, change.value),
        );
  });
}

/** A workflow runs when its condition becomes true, not again while it stays true. */
function isTriggered({ world, clock }: Platform, workflow: Workflow, change: DeviceChange) {
  const { w_type, w_group, device_id, sensor_no, trigger_value, enabled } = workflow;
  // 'humid_above' gives 'humid' and 'above'; `reportedNames` then turns 'humid' into 'hum', the
  // name in the device's reports.
  const [sensorName = '', comparison = ''] = String(w_type).split('_');
  const { device, sensor, switchNo, value, before } = change;
  const isWatched =
    device._id === device_id && (reportedNames[sensorName] ?? sensorName) === sensor;
  // A workflow without `sensor_no` watches number 0.
  if (!enabled || !isWatched || Number(sensor_no ?? 0) !== switchNo) return false;
  const isConditionMet = (reading: number) =>
    comparisons[comparison]?.(reading, Number(trigger_value));
  const group = world.workflow_groups.find(({ _id }) => _id === w_group);
  // With 'above' and a limit of 30, a change from 29 to 31 triggers, but one from 31 to 32 does
  // not. A first reading has no `before` and triggers if it meets the condition.
  return (
    !!group &&
    isConditionMet(value) &&
    (before === undefined || !isConditionMet(before)) &&
    isWithinHours(group, clock.now())
  );
}

/** Times are written as 100 × hours + minutes; a period may include midnight. */
function isWithinHours({ starts_at, ends_at }: WorkflowGroup, now: number) {
  const from = Number(starts_at);
  const to = Number(ends_at);
  const time = new Date(now).getHours() * 100 + new Date(now).getMinutes();
  // The start belongs to the period, the end does not. From 2200 to 600, 23:30 passes because 2330
  // >= 2200 and 5:59 because 559 < 600, but 6:00 fails both tests. Equal times give an empty
  // period.
  return from <= to ? from <= time && time < to : from <= time || time < to;
}

/**
 * The actions run while the record is being built, so the run is added only after the last of
 * them. A failed action is recorded as such and does not stop the following ones.
 */
function runWorkflow(platform: Platform, workflow: Workflow, executed_trigger_value: number) {
  const { world, clock } = platform;
  const { _id: workflowId, home_id, w_type, trigger_value, w_actions } = workflow;
  world.runs.push({
    _id: `run${world.runs.length + 1}`,
    of: workflowId,
    createdAt: new Date(clock.now()).toISOString(),
    w_type,
    trigger_value,
    executed_trigger_value,
    action_result: w_actions.map((action) => {
      const { output } = findSwitch(world, action.switch_appliance) ?? {};
      return {
        ...action,
        is_success: runWorkflowAction(platform, home_id, action),
        room_id: findRoomIdAndName(world, action.room_id) ?? null,
        ...(output && { switch_appliance: { _id: output._id, name: output.name } }),
      };
    }),
  });
}

function runWorkflowAction(platform: Platform, home: string, action: WorkflowAction): boolean {
  const { type, device: UDid = '', switch_value = 0, ir_action, ir_action_value } = action;
  const runDeviceAction = (more: Partial<SceneAction>) =>
    runAction(platform, home, { ...action, UDid, ...more } as SceneAction, 'Workflow');
  const setSwitchState = (switch_state: number) =>
    runDeviceAction({ actionType: 'switchAction', act_type: 'switch', switch_state });
  switch (type) {
    case 'switch':
    case 'regulate':
      // 0 and 1 mean off and on, larger values a dimmer level: 60 sets the level to 60 and then
      // turns the switch on, unless setting the level failed.
      if (switch_value <= 1) return setSwitchState(switch_value);
      return (
        runDeviceAction({
          actionType: 'switchAction',
          act_type: 'regulate',
          dimm_value: switch_value,
        }) && setSwitchState(1)
      );
    case 'curtain':
      return runDeviceAction({ actionType: 'curtainAction' });
    case 'ir':
      return runDeviceAction({
        actionType: 'irAction',
        ir_appliance_id: action.ir_appliance ?? '',
        func: ir_action === 'temp' ? 'POWER ON' : (ir_action ?? ''),
        ...(ir_action_value && { temp_set: ir_action_value }),
      });
    case 'scene': {
      const scene = platform.world.scenes.find(({ _id }) => _id === action.scene_id);
      if (scene?.homeId !== home) return false;
      // `map` runs all actions before `every` looks at the results; `every` alone would stop at
      // the first failure.
      return scene.actions.map((one) => runAction(platform, home, one, 'Workflow')).every(Boolean);
    }
    case 'notification':
      platform.notifyHome(home, 'EVENT', {
        superType: 'Events',
        notif_heading: action.notification_heading ?? '',
        notif_message: action.notification_message ?? '',
      });
      return true;
    default:
      return false;
  }
}

const lowBatteryPercent = 20;

/** Notifies the home's members of sensor events that they have chosen. */
function notifySensorEvent(
  platform: Platform,
  { device, sensor, value, before = Infinity }: DeviceChange,
) {
  // The battery notifies only when it crosses the limit: 25 to 20 does, 20 to 18 does not. The
  // default `before` of Infinity lets a first low reading count as a crossing.
  const isWanted = ({ k, v, a }: (typeof device.notif)[0]) =>
    a &&
    k === sensor &&
    (k === 'bat' ? value <= lowBatteryPercent && before > lowBatteryPercent : v === value);
  if (!device.notif.some(isWanted)) return;
  const eventText =
    sensor === 'bat' ? 'has little battery left' : value ? 'was closed' : 'was opened';
  platform.notifyHome(device.home, 'SECURITY', {
    superType: 'Security',
    notif_heading: device.device_name,
    notif_message: `${device.device_name} ${eventText}`,
  });
}
