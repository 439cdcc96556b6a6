/*
 * Checks both directions between slots and device configuration with one set of settings: reading
 * the selected sensors and writing the chosen ones. It also covers labels and incomplete settings.
 */
import { Sensor, SensorSettings } from '../core/model/device-config';
import { labelFor, parseSlots, selectedSensor, SensorChoice, toSlotConfig } from './sensor-slots';

const sensor = (name: string, type: number): Sensor => ({
  name,
  type,
  presence_settings_name: 'presence_settings',
  mandate_settings: [
    { name: 'type_setting', value: type },
    { name: 'rate', value: 60 },
  ],
});
/**
 * There is no template for "rate", so this setting must be missing from the result. For slot 2 the
 * type template gives "s2_type".
 */
const settings: SensorSettings = {
  supported_sensors: ['Left', 'Right', 'Spare'].map((slot_name) => ({
    slot_name,
    sensors: slot_name === 'Spare' ? [] : [sensor('Heat', 1), sensor('Motion', 2)],
  })),
  all_settings: { presence_settings: 's{slotId}_on', type_setting: 's{slotId}_type' },
};
const slots = parseSlots(settings)!;
const templates = settings.all_settings!;

describe('sensor slots', () => {
  // In the first row slot 1 is switched off, and the texts '1' and '2' still match type 2 at index
  // 1. In the second row type 9 is not in the list, and slot 2 has no type.
  const cases: [sns: Record<string, unknown> | undefined, chosen: SensorChoice[]][] = [
    [{ s1_on: 0, s1_type: 1, s2_on: '1', s2_type: '2' }, [-1, 1, -1]],
    [{ s1_on: 1, s1_type: 9, s2_on: 1 }, [undefined, -1, -1]],
    [undefined, [-1, -1, -1]],
  ];
  it.each(cases)('read the selected sensors from %j', (sns, chosen) => {
    expect(slots.map((slot) => selectedSensor(slot, templates, sns))).toEqual(chosen);
  });

  it('are configured with the chosen sensors, without settings that have no key', () => {
    expect(toSlotConfig(slots, [-1, 1, -1], templates)).toEqual({
      s1_on: 0,
      s2_on: 1,
      s2_type: 2,
      s3_on: 0,
    });
    // An unknown sensor keeps its slot marked as used, and no type is written for it.
    expect(toSlotConfig(slots.slice(0, 1), [undefined], templates)).toEqual({ s1_on: 1 });
  });

  it('have translated names, or the ones from the cloud', () => {
    expect(['Slot 12', 'Motion', 'Slot A'].map(labelFor)).toEqual([
      ['SensorConfig2Page.slot', { no: '12' }],
      ['Sensor.motion'],
      ['Slot A'],
    ]);
  });

  it('are undefined if the cloud sends incomplete settings', () => {
    expect(parseSlots({ supported_sensors: [] })).toBeUndefined();
    expect(parseSlots({ all_settings: templates })).toBeUndefined();
  });
});
