import { ListedDevice } from '../core/devices/listed-device';
import { outputName } from '../core/utils/devices';

/**
 * The configuration that gives each switch its spoken name. It is sent as a form field, so
 * characters with a meaning there are escaped in the JSON.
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
