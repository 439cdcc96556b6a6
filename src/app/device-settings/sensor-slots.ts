import { Sensor, SensorSettings } from '../core/model/device-config';

export interface SensorSlot {
  /** Counted from 1. */
  no: number;
  name: string;
  sensors: Sensor[];
}

const sensorNames: Record<string, string | undefined> = {
  Temperature: 'Sensor.temperature',
  Humidity: 'Sensor.humidity',
  Motion: 'Sensor.motion',
  Light: 'Sensor.light',
  Gas: 'Sensor.gas',
  Dust: 'Sensor.dust',
};

/** The label of a slot or sensor: a dictionary key with its values, or the cloud's own name. */
export function labelFor(name: string): [text: string, values?: object] {
  const no = /^Slot (\d+)$/.exec(name)?.[1];
  return no ? ['SensorConfig2Page.slot', { no }] : [sensorNames[name] ?? name];
}

/** Index in the slot's sensors, -1 for none; undefined for a sensor that is not in the list. */
export type SensorChoice = number | undefined;

type KeyTemplates = Record<string, string>;

/** Undefined if the cloud sends no slots, or no key that marks a slot as used. */
export function parseSlots({
  supported_sensors,
  all_settings,
}: SensorSettings): SensorSlot[] | undefined {
  if (!Array.isArray(supported_sensors) || !all_settings?.presence_settings) return undefined;
  return supported_sensors.map(({ slot_name, sensors }, index) => ({
    no: index + 1,
    name: slot_name,
    sensors: sensors ?? [],
  }));
}

const settingKey = (templates: KeyTemplates, name: string, { no }: SensorSlot) =>
  templates[name]?.replace('{slotId}', String(no));

/** The sensor that is configured for a slot. */
export function selectedSensor(
  slot: SensorSlot,
  templates: KeyTemplates,
  sns: Record<string, unknown> = {},
): SensorChoice {
  const getSetting = (name: string) => sns[settingKey(templates, name, slot) ?? ''];
  const type = getSetting('type_setting');
  const isUsed = Number(getSetting(slot.sensors[0]?.presence_settings_name ?? '')) === 1;
  if (!isUsed || !type) return -1;
  const index = slot.sensors.findIndex((sensor) => String(sensor.type) === String(type));
  return index < 0 ? undefined : index;
}

/** The device configuration for the chosen sensors. */
export function toSlotConfig(
  slots: SensorSlot[],
  choices: SensorChoice[],
  templates: KeyTemplates,
) {
  const config: Record<string, unknown> = {};
  slots.forEach((slot, index) => {
    const choice = choices[index];
    const settings = [
      { name: 'presence_settings', value: choice === -1 ? 0 : 1 },
      ...(slot.sensors[choice ?? -1]?.mandate_settings ?? []),
    ];
    for (const { name, value } of settings) {
      const key = settingKey(templates, name, slot);
      if (key) config[key] = value;
    }
  });
  return config;
}
