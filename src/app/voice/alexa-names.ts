import { ListedDevice } from '../core/devices/listed-device';
import { outputName } from '../core/utils/devices';

/**
 * The settings that give each switch of a device its spoken name. They travel as a field of a form, in
 * which some characters mean something else: inside the JSON they are written by their numbers.
 */
export function alexaNamesConfig({ name: device, room, switches }: ListedDevice): string {
  const config = switches.map(({ name, switch_no }) => ({
    name: `alexa_device${switch_no}`,
    value: `${outputName(name, device, switch_no)} in ${room?.name ?? ''}`,
  }));
  return JSON.stringify({ config }).replace(
    /[&+%]/g,
    (sign) => `\\u00${sign.charCodeAt(0).toString(16)}`,
  );
}
