export type TriggerSource = 'temperature' | 'humidity' | 'light' | 'switch' | 'gas' | 'door';
export type Comparison = 'above' | 'below' | 'equal';

interface Condition {
  /** A dictionary key. */
  text: string;
  trigger: Comparison;
  /** For sensors with only two states. */
  trigger_value?: number;
  /** What the user chooses next. */
  next?: 'value' | 'device';
}

interface SensorTriggers {
  /** The first part of the `w_type` of its workflows. */
  key: string;
  unit?: string;
  /** The capability that the device must have; "WILD" for any device. */
  capability?: string;
  range?: { min: number; max: number };
  triggers: readonly Condition[];
}

const thresholds: readonly Condition[] = [
  { text: 'Trigger.above', trigger: 'above', next: 'value' },
  { text: 'Trigger.below', trigger: 'below', next: 'value' },
];

/** All triggers of workflows, in the order in which they are offered. */
export const WorkflowTriggerConfig: Readonly<Record<TriggerSource, SensorTriggers>> = {
  temperature: {
    key: 'temp',
    unit: '\u2103',
    capability: 'temperature',
    range: { min: 1, max: 50 },
    triggers: thresholds,
  },
  humidity: {
    key: 'humid',
    unit: '%',
    capability: 'temperature',
    range: { min: 1, max: 100 },
    triggers: thresholds,
  },
  light: {
    key: 'light',
    unit: 'lux',
    capability: 'light',
    range: { min: 1, max: 100 },
    triggers: thresholds,
  },
  switch: {
    key: 'switch',
    triggers: [
      { text: 'Trigger.on', trigger: 'equal', trigger_value: 1, next: 'device' },
      { text: 'Trigger.off', trigger: 'equal', trigger_value: 0, next: 'device' },
    ],
  },
  gas: {
    key: 'gas',
    capability: 'gas',
    range: { min: 1, max: 1024 },
    triggers: [
      { text: 'Trigger.gasDetected', trigger: 'above', trigger_value: 350 },
      { text: 'Trigger.gasNotDetected', trigger: 'below', trigger_value: 350 },
    ],
  },
  door: {
    key: 'door',
    capability: 'WILD',
    triggers: [
      { text: 'Trigger.doorOpened', trigger: 'equal', trigger_value: 0, next: 'device' },
      { text: 'Trigger.doorClosed', trigger: 'equal', trigger_value: 1, next: 'device' },
    ],
  },
};

export const triggerSources = Object.keys(WorkflowTriggerConfig) as TriggerSource[];

/** Whether the user sets a threshold instead of choosing a state. */
export const hasThreshold = (sensor: TriggerSource) =>
  WorkflowTriggerConfig[sensor].triggers === thresholds;

/** The `w_type` of a workflow. */
export const workflowType = (sensor: TriggerSource, comparison: Comparison) =>
  `${WorkflowTriggerConfig[sensor].key}_${comparison}`;

/** The inverse of `workflowType`. */
export function parseWorkflowType(w_type: string): {
  sensor: TriggerSource | undefined;
  comparison: Comparison;
} {
  const [key, comparison] = w_type.split('_');
  return {
    sensor: triggerSources.find((sensor) => WorkflowTriggerConfig[sensor].key === key),
    comparison: comparison as Comparison,
  };
}

/** The dictionary key for the part after "is" in a condition. */
export function triggerDisplay(
  comparison: string,
  sensor: string | undefined,
  value: number | string,
): string {
  const isOne = Number(value) === 1;
  switch (sensor) {
    case 'switch':
      return isOne ? 'Trigger.turnedOn' : 'Trigger.turnedOff';
    case 'gas':
      return comparison === 'above' ? 'Trigger.detected' : 'Trigger.notDetected';
    case 'door':
      return isOne ? 'Trigger.closed' : 'Trigger.opened';
    default:
      return comparison === 'above' || comparison === 'below'
        ? `Trigger.${comparison}`
        : comparison;
  }
}
