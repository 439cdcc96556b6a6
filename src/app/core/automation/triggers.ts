export type Sensor = 'temperature' | 'humidity' | 'light' | 'switch' | 'gas' | 'door';
export type Comparison = 'above' | 'below' | 'equal';

interface Condition {
  text: string;
  trigger: Comparison;
  /** Fixed for sensors that know two states only. */
  trigger_value?: number;
  /** What is still to be asked then. */
  next?: 'value' | 'device';
}

interface SensorTriggers {
  /** Begins the `w_type` of its workflows. */
  key: string;
  unit?: string;
  /** What the device must be able to measure; "WILD": any device will do. */
  capability?: string;
  range?: { min: number; max: number };
  triggers: readonly Condition[];
}

const asked: readonly Condition[] = [
  { text: 'above', trigger: 'above', next: 'value' },
  { text: 'below', trigger: 'below', next: 'value' },
];

/** What a workflow can wait for, in the order in which it is offered. */
export const WorkflowTriggerConfig: Readonly<Record<Sensor, SensorTriggers>> = {
  temperature: {
    key: 'temp',
    unit: '\u2103',
    capability: 'temperature',
    range: { min: 1, max: 50 },
    triggers: asked,
  },
  humidity: {
    key: 'humid',
    unit: '%',
    capability: 'temperature',
    range: { min: 1, max: 100 },
    triggers: asked,
  },
  light: {
    key: 'light',
    unit: 'lux',
    capability: 'light',
    range: { min: 1, max: 100 },
    triggers: asked,
  },
  switch: {
    key: 'switch',
    triggers: [
      { text: 'ON', trigger: 'equal', trigger_value: 1, next: 'device' },
      { text: 'OFF', trigger: 'equal', trigger_value: 0, next: 'device' },
    ],
  },
  gas: {
    key: 'gas',
    capability: 'gas',
    range: { min: 1, max: 1024 },
    triggers: [
      { text: 'Detected', trigger: 'above', trigger_value: 350 },
      { text: 'Not Detected', trigger: 'below', trigger_value: 350 },
    ],
  },
  door: {
    key: 'door',
    capability: 'WILD',
    triggers: [
      { text: 'Opened', trigger: 'equal', trigger_value: 0, next: 'device' },
      { text: 'Closed', trigger: 'equal', trigger_value: 1, next: 'device' },
    ],
  },
};

export const sensors = Object.keys(WorkflowTriggerConfig) as Sensor[];

/** Whether it is a threshold that the user sets, not a state. */
export const asksValue = (sensor: Sensor) => WorkflowTriggerConfig[sensor].triggers === asked;

/** How the cloud writes a sensor and a comparison. */
export const workflowType = (sensor: Sensor, comparison: Comparison) =>
  `${WorkflowTriggerConfig[sensor].key}_${comparison}`;

/** The sensor and the comparison that a `w_type` stands for. */
export function triggerOf(w_type: string): { sensor: Sensor | undefined; comparison: Comparison } {
  const [key, comparison] = w_type.split('_');
  return {
    sensor: sensors.find((sensor) => WorkflowTriggerConfig[sensor].key === key),
    comparison: comparison as Comparison,
  };
}

/** The words that follow "is" in a condition. */
export function triggerDisplay(
  comparison: string,
  sensor: string | undefined,
  value: number | string,
): string {
  const isOne = Number(value) === 1;
  switch (sensor) {
    case 'switch':
      return `turned ${isOne ? 'ON' : 'OFF'}`;
    case 'gas':
      return comparison === 'above' ? 'detected' : 'not detected';
    case 'door':
      return isOne ? 'closed' : 'opened';
    default:
      return comparison;
  }
}
