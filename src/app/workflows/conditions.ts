/*
 * Translates between stored workflows and the conditions that a user can choose, and decides which
 * devices and thresholds are open to a trigger. A stored type such as "temp_above" is split into
 * sensor and comparison, then its device is looked up among those that the home offers for that
 * sensor. The sentence for a switch is built on the same lookup, while the conflict check works on
 * the workflows alone. Nothing here keeps state: results depend on the arguments and the imported
 * configuration.
 */
import { HomeIndex } from '../core/homes/home-index';
import {
  Comparison,
  TriggerSource,
  parseWorkflowType,
  WorkflowTriggerConfig,
  workflowType,
} from '../core/automation/triggers';
import { AppConstants } from '../core/brand/app-constants';
import { SentenceText } from '../core/utils/sentences';
import { UserDevice } from '../core/model/device';
import { Workflow } from '../core/model/workflow';

/** The device whose sensor or output a trigger watches. */
export interface TriggerDevice {
  /** The device's record id. */
  id: string;
  wd_id: string;
  name: string;
  room: string;
  /**
   * The `switch_no` of a watched output, or 0 for a sensor. Together with `id` it identifies what
   * is watched.
   */
  outputNo: number;
}

/** The condition of a trigger; fields are undefined until they are chosen. */
export interface Condition {
  sensor?: TriggerSource | undefined;
  comparison?: Comparison | undefined;
  value?: string | number | undefined;
  device?: TriggerDevice | undefined;
}
export type CompleteCondition = { [Field in keyof Condition]-?: NonNullable<Condition[Field]> };

/**
 * The value is compared with undefined, not tested for truth, because 0 is a real choice, as for a
 * switch that is off.
 */
export const hasComparison = ({ sensor, comparison, value }: Condition) =>
  !!sensor && !!comparison && value !== undefined;
export const isConditionComplete = (condition: Condition): condition is CompleteCondition =>
  hasComparison(condition) && !!condition.device;

function hasSensor({ device_info, device_type = '' }: UserDevice, sensor: TriggerSource) {
  const { sensors_capability, can_have_sensors } = device_info ?? {};
  if (!sensors_capability || !can_have_sensors) return false;
  const { capability = '' } = WorkflowTriggerConfig[sensor];
  // For 'WILD' the device type decides, as a key of DOOR_SENSORS, and the capability map isn't
  // searched. The check above still applies, so such a device needs `can_have_sensors` and a
  // capability map too.
  if (capability === 'WILD') return device_type in AppConstants.DOOR_SENSORS;
  return !!sensors_capability[capability];
}

/**
 * Devices that a trigger can watch: all outputs of the home, and the sensors in the group's room or
 * without a room. `presentId` is always included if it has the sensor.
 */
export function findTriggerDevices(
  sensor: TriggerSource,
  { devices, roomOf }: HomeIndex,
  groupRoomId: string,
  presentId?: string,
): TriggerDevice[] {
  // flatMap lets a device give one entry per output, a single entry for a sensor, or none when the
  // empty array is returned.
  return [...devices.values()].flatMap((device) => {
    const { _id: id, wd_id, device_name, switch_appliances = [] } = device;
    // Every device of the index needs an entry in `roomOf`; destructuring a missing one would
    // throw.
    const { room_id, room_name = '' } = roomOf.get(id)!;
    const place = { id, wd_id, room: room_name };
    if (sensor === 'switch') {
      return switch_appliances.map(({ name, switch_no }) => ({
        ...place,
        name: name || device_name,
        outputNo: switch_no,
      }));
    }
    const isNear = room_id === groupRoomId || room_id === 'others' || id === presentId;
    return isNear && hasSensor(device, sensor) ? { ...place, name: device_name, outputNo: 0 } : [];
  });
}

/**
 * `!!one` makes two missing devices unequal. The output number is needed because the outputs of a
 * device share its id.
 */
export const isSameDevice = (one?: TriggerDevice, other?: TriggerDevice) =>
  !!one && one.id === other?.id && one.outputNo === other.outputNo;

/** The condition of a stored trigger; without a device if that is gone. */
export function toCondition(workflow: Workflow, home: HomeIndex, groupRoomId: string): Condition {
  const { w_type, trigger_value, device_id, sensor_no } = workflow;
  const { sensor, comparison } = parseWorkflowType(w_type);
  if (!sensor) return {};
  // Holds just the two fields that isSameDevice reads. A stored `sensor_no` may be a string: "2"
  // becomes 2, and a missing or unreadable one becomes 0, the number that sensors have.
  const recorded = { id: device_id, outputNo: Number(sensor_no) || 0 } as TriggerDevice;
  // The stored device is passed as `presentId`, so a sensor is still found when it is in another
  // room than the group.
  const device = findTriggerDevices(sensor, home, groupRoomId, device_id).find((one) =>
    isSameDevice(one, recorded),
  );
  return { sensor, comparison, value: trigger_value, device };
}

const sensorTexts: Partial<Record<string, string>> = {
  temp_above: 'TriggerSentence.tempAbove',
  temp_below: 'TriggerSentence.tempBelow',
  humid_above: 'TriggerSentence.humidAbove',
  humid_below: 'TriggerSentence.humidBelow',
  light_above: 'TriggerSentence.lightAbove',
  light_below: 'TriggerSentence.lightBelow',
  gas_above: 'TriggerSentence.gasDetected',
  gas_below: 'TriggerSentence.gasNotDetected',
};
/**
 * The place in the list tells how much is known: 0 without a name, 1 with a name, 2 with name and
 * room.
 */
const switchTexts = {
  on: ['TriggerSentence.anyOn', 'TriggerSentence.on', 'TriggerSentence.onIn'],
  off: ['TriggerSentence.anyOff', 'TriggerSentence.off', 'TriggerSentence.offIn'],
} as const;

/** "When temperature is above 30" */
export function conditionSentence(workflow: Workflow, home: HomeIndex): SentenceText {
  const { w_type, trigger_value: value } = workflow;
  const isOne = Number(value) === 1;
  switch (parseWorkflowType(w_type).sensor) {
    case 'switch': {
      // The room argument has no effect here, since outputs are offered from the whole home.
      const { name, room } = toCondition(workflow, home, '').device ?? {};
      const state = isOne ? 'on' : 'off';
      // For output "TV" in "Study" with value 1 this picks `on` and place 2, which reads "When TV
      // in Study is ON".
      const key = switchTexts[state][name ? (room ? 2 : 1) : 0];
      return { key, values: { name, room }, state };
    }
    case 'door':
      return { key: isOne ? 'TriggerSentence.doorClosed' : 'TriggerSentence.doorOpened' };
    default:
      return {
        key: sensorTexts[w_type] ?? 'TriggerSentence.unknown',
        values: { value, type: w_type },
      };
  }
}

export interface TriggerConflict {
  head: string;
  text: string;
  /** The threshold of the conflicting trigger. */
  value: string | number;
}

/**
 * Drops fractions, so "20.7" counts as 20. Text that doesn't start with a number gives NaN, for
 * which both comparisons in findConflict are false.
 */
const toInteger = (value: string | number) => parseInt(String(value), 10);

/**
 * Finds the trigger that prevents a new one: a device has one per type, and the ranges of "above"
 * and "below" must not overlap.
 */
export function findConflict(
  others: readonly Workflow[],
  { sensor, comparison, value }: Pick<CompleteCondition, 'sensor' | 'comparison' | 'value'>,
): TriggerConflict | undefined {
  if (comparison === 'equal') return undefined;
  const { key } = WorkflowTriggerConfig[sensor];
  // Device ids aren't compared, so the caller must pass the triggers of one device, without the
  // one being edited.
  for (const { w_type, trigger_value } of others) {
    if (w_type === workflowType(sensor, comparison)) {
      return {
        head: 'NewTriggerPage.exists',
        text: 'NewTriggerPage.existsText',
        value: trigger_value,
      };
    }
    // Skips other sensors. What remains watches the same sensor with a different comparison.
    if (!w_type.startsWith(`${key}_`)) continue;
    const gap = toInteger(trigger_value) - toInteger(value);
    // New "below 25" beside "above 20" gives 20 - 25 = -5, an overlap. New "above 15" beside
    // "below 18" gives 18 - 15 = 3, also an overlap. A gap of 0 is accepted.
    if (comparison === 'below' ? gap < 0 : gap > 0) {
      return {
        head: 'NewTriggerPage.invalidValue',
        text: 'NewTriggerPage.accepted',
        value: trigger_value,
      };
    }
  }
  return undefined;
}
