/*
 * Checks that the names are sent as JSON which can stand in a form body without further encoding.
 */
import { ListedDevice } from '../core/devices/listed-device';
import { SwitchAppliance } from '../core/model/device';
import { alexaNamesConfig } from './alexa-names';

it('names each switch with its room, and escapes characters with a meaning in forms', () => {
  // The empty third name makes the board's name and the switch number stand in: "Board 3".
  const switches = ['Light', 'Fan & 50% + "more"', ''].map(
    (name, at) => ({ _id: `s${at}`, name, switch_no: at + 1 }) as SwitchAppliance,
  );
  const room = { id: 'R', name: 'Kitchen' };
  const board: ListedDevice = { id: 'b', recordId: 'B', name: 'Board', room, info: {}, switches };
  const sent = alexaNamesConfig(board);
  expect(sent).toContain('"Fan \\u0026 50\\u0025 \\u002b \\"more\\" in Kitchen"');
  // Form decoding would cut the text at a plain `&` and turn `+` into a space.
  expect(new URLSearchParams(`body=${sent}`).get('body')).toBe(sent);
  expect(JSON.parse(sent)).toEqual({
    config: [
      { name: 'alexa_device1', value: 'Light in Kitchen' },
      { name: 'alexa_device2', value: 'Fan & 50% + "more" in Kitchen' },
      { name: 'alexa_device3', value: 'Board 3 in Kitchen' },
    ],
  });
});
