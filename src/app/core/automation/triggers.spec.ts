/*
 * Checks that workflow types can be parsed back into sensor and comparison, and which dictionary
 * key a condition shows.
 */
import {
  triggerSources,
  triggerDisplay,
  parseWorkflowType,
  WorkflowTriggerConfig,
  workflowType,
} from './triggers';

it('parses each workflow type that it creates', () => {
  const types = triggerSources.flatMap((sensor) =>
    WorkflowTriggerConfig[sensor].triggers.map(({ trigger }) => {
      const type = workflowType(sensor, trigger);
      expect(parseWorkflowType(type)).toEqual({ sensor, comparison: trigger });
      return type;
    }),
  );
  // The six sensors have two triggers each, but both of `switch` and both of `door` use "equal",
  // so 12 triggers share 10 types.
  expect(new Set(types).size).toBe(10);
  expect(types).toEqual(expect.arrayContaining(['temp_above', 'humid_below', 'switch_equal']));
});

// Values come as numbers or texts. A switch or door is judged by the value, gas by the comparison
// alone.
it.each([
  ['equal', 'switch', '1', 'Trigger.turnedOn'],
  ['equal', 'switch', 0, 'Trigger.turnedOff'],
  ['above', 'gas', 350, 'Trigger.detected'],
  ['below', 'gas', 350, 'Trigger.notDetected'],
  ['equal', 'door', 0, 'Trigger.opened'],
  ['equal', 'door', '1', 'Trigger.closed'],
  ['below', 'light', '25', 'Trigger.below'],
  ['Select', 'temperature', '25', 'Select'],
])('%s of a %s at %s shows "%s"', (comparison, sensor, value, text) => {
  expect(triggerDisplay(comparison, sensor, value)).toBe(text);
});
