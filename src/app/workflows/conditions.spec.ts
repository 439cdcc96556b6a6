/*
 * Checks when a new trigger clashes with an existing one, which devices a trigger may watch, and
 * how a stored trigger reads as an English sentence. The conflict cases need no home, while the
 * device and sentence cases share one home index built from handmade rooms, so a change to those
 * rooms affects both.
 */
import { translateToEnglish } from '../../test-english';
import { toPlainText } from '../core/utils/sentences';
import { HomeIndex, buildHomeIndex, RoomEntry } from '../core/homes/home-index';
import { Comparison, TriggerSource } from '../core/automation/triggers';
import { Workflow } from '../core/model/workflow';
import { conditionSentence, findConflict, findTriggerDevices } from './conditions';

/**
 * The cast lets a case give just the fields that the tested functions read. `more` is spread last,
 * so it can replace the default device and output, as the case with device 'gone' does.
 */
const trigger = (w_type: string, trigger_value: string | number, more = {}) =>
  ({ w_type, trigger_value, device_id: 'board', sensor_no: 0, ...more }) as Workflow;

describe('findConflict', () => {
  // The optional last entry is the end of the expected text key; without it, no conflict may be
  // found. Equal thresholds don't clash: "below 20" passes beside "above 20", but "below 25"
  // doesn't.
  const cases: [TriggerSource, Comparison, string | number, Workflow, string?][] = [
    ['temperature', 'above', '40', trigger('temp_above', '20'), 'existsText'],
    ['temperature', 'below', '25', trigger('temp_above', '20'), 'accepted'],
    ['temperature', 'below', '20', trigger('temp_above', '20')],
    ['temperature', 'above', 15, trigger('temp_below', 18), 'accepted'],
    ['temperature', 'above', '18', trigger('temp_below', 18)],
    // Compared as numbers, not as strings.
    ['humidity', 'above', '10', trigger('humid_below', '9')],
    ['humidity', 'above', '10', trigger('temp_below', '20')],
    ['gas', 'below', 350, trigger('gas_above', 350)],
    ['gas', 'above', 350, trigger('gas_above', 350), 'existsText'],
    ['door', 'equal', 1, trigger('door_equal', 1)],
  ];
  it.each(cases)('%s %s %s', (sensor, comparison, value, other, text) => {
    const conflict = findConflict([other], { sensor, comparison, value });
    expect(conflict?.text).toBe(text && `NewTriggerPage.${text}`);
  });
});

describe('with the devices of a home', () => {
  const device = (_id: string, device_type: string, sensors = '', outputs: string[] = []) => ({
    _id,
    wd_id: _id,
    device_name: _id,
    device_type,
    device_info: {
      device_id: _id,
      can_have_sensors: !!sensors,
      sensors_capability: Object.fromEntries(sensors.split(' ').map((sensor) => [sensor, true])),
    },
    switch_appliances: outputs.map((name, place) => ({
      _id: `${_id}-${place}`,
      name,
      switch_no: place + 1,
      switch_type: 'toggle' as const,
      UDid: _id,
    })),
  });
  // The group is in 'hall', so 'hub' is near, 'far' in the study isn't, and 'loose' counts as near
  // through the room id 'others'.
  const rooms: RoomEntry[] = [
    {
      room_id: 'hall',
      room_name: 'Hall',
      devices: [
        device('hub', 'SENSOR_HUB', 'temperature gas'),
        device('door', 'DOOR_SENSOR', 'bat'),
      ],
    },
    {
      room_id: 'study',
      room_name: 'Study',
      devices: [
        device('far', 'SENSOR_HUB', 'temperature'),
        device('board', 'SW', '', ['Lamp', 'TV']),
      ],
    },
    { room_id: 'others', devices: [device('loose', 'SENSOR_HUB', 'temperature')] },
  ];
  const home: HomeIndex = buildHomeIndex(rooms);
  const names = (sensor: TriggerSource, presentId?: string) =>
    findTriggerDevices(sensor, home, 'hall', presentId).map(({ name }) => name);

  it('offers the sensors near the group and the switches of the whole home', () => {
    expect(names('temperature')).toEqual(['hub', 'loose']);
    // No device here lists humidity, so this holds only while humidity is looked up under the same
    // capability as temperature. 'far' appears because it is passed as the present device.
    expect(names('humidity', 'far')).toEqual(['hub', 'far', 'loose']);
    expect(names('gas')).toEqual(['hub']);
    expect(names('door')).toEqual(['door']);
    expect(names('switch')).toEqual(['Lamp', 'TV']);
  });

  // A device that is gone yields no name, which leads to the sentence with a plain "switch".
  it.each([
    [trigger('temp_above', '30'), 'When temperature is above 30'],
    [trigger('gas_above', 350), 'When gas is detected'],
    [trigger('door_equal', '0'), 'When door is opened'],
    [trigger('switch_equal', 1, { sensor_no: '2' }), 'When TV in Study is ON'],
    [trigger('switch_equal', 0, { device_id: 'gone', sensor_no: 1 }), 'When switch is OFF'],
  ])('describes %o as "%s"', (workflow, text) => {
    expect(toPlainText(conditionSentence(workflow, home), translateToEnglish)).toBe(text);
  });
});
