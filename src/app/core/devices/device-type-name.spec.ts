/*
 * Checks that known aliases give a key without their version, while unknown ones stay unchanged.
 */
import { deviceTypeName } from './device-type-name';

it.each([
  ['Dimmer', 'DeviceType.dimmer'],
  ['Five Switches V2', 'DeviceType.fiveSwitches'],
  ['Some Novelty v2', 'Some Novelty v2'],
  [undefined, ''],
])('names the type "%s" %s', (alias, name) => expect(deviceTypeName(alias)).toBe(name));
