/*
 * Checks which placeholders insertDeviceNames replaces and what text it leaves alone.
 */
import { insertDeviceNames } from './device-names';

/**
 * The first of two equal identifiers wins; an empty name falls back to the identifier.
 */
const dev_types = [{ SW_3_REL: 'Three Switches' }, { SW_3_REL: 'Second' }, { NAMELESS: '' }];

it.each([
  ['{{SW_3_REL}}', 'Three Switches'],
  ['Reset a {{SW_3_REL}}, or the {{NEW}}.', 'Reset a Three Switches, or the NEW.'],
  ['{{NAMELESS}}  {{toString}}', 'NAMELESS  toString'],
  ['my{{SW_3_REL}} { {{} {{SW_3_REL', 'my{{SW_3_REL}} { {{} {{SW_3_REL'],
])('inserts names into "%s"', (text, shown) => {
  expect(insertDeviceNames(text, dev_types)).toBe(shown);
});
