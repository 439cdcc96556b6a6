import {
  sensors,
  triggerDisplay,
  triggerOf,
  WorkflowTriggerConfig,
  workflowType,
} from './triggers';

it('reads each type of workflow as it was written', () => {
  const types = sensors.flatMap((sensor) =>
    WorkflowTriggerConfig[sensor].triggers.map(({ trigger }) => {
      const type = workflowType(sensor, trigger);
      expect(triggerOf(type)).toEqual({ sensor, comparison: trigger });
      return type;
    }),
  );
  expect(new Set(types).size).toBe(10);
  expect(types).toEqual(expect.arrayContaining(['temp_above', 'humid_below', 'switch_equal']));
});

it.each([
  ['equal', 'switch', '1', 'turned ON'],
  ['equal', 'switch', 0, 'turned OFF'],
  ['above', 'gas', 350, 'detected'],
  ['below', 'gas', 350, 'not detected'],
  ['equal', 'door', 0, 'opened'],
  ['equal', 'door', '1', 'closed'],
  ['Select', 'temperature', '25', 'Select'],
])('%s of a %s at %s reads "%s"', (comparison, sensor, value, words) => {
  expect(triggerDisplay(comparison, sensor, value)).toBe(words);
});
