import { AppConstants } from '../core/brand/app-constants';
import { DeviceType } from '../core/model/device-type';
import { ChosenType } from './new-device';

const { device_types, THIRD_PARTY_DEVICE_TYPES, TT_GATEWAYS, WUBO_DEVICE_CONNECTIVITY_TYPES } =
  AppConstants;
const { GSM } = WUBO_DEVICE_CONNECTIVITY_TYPES;

/** The types as the catalogue shows them: each once, without the version behind its name, in order. */
export function toCatalogue(types: DeviceType[]): ChosenType[] {
  const shownIdentifiers = new Set<string>();
  // A type with a phone connection may have a sister on Wi-Fi under the same code.
  const shown = types.filter(({ identifier, connectivity_type }) => {
    if (shownIdentifiers.has(identifier)) return false;
    if (connectivity_type !== GSM) shownIdentifiers.add(identifier);
    return true;
  });
  const getOrder = ({ identifier }: DeviceType) => device_types[identifier]?.orderBy ?? 99;
  return shown
    .map((type) => ({
      ...type,
      alias_name: type.alias_name.replace(/v\d+$/i, ''),
      dimmers: (type.switch_struct ?? []).flatMap((kind, index) =>
        kind === 'regulator' ? { index, use_dimmer: true } : [],
      ),
    }))
    .sort((one, other) => getOrder(one) - getOrder(other));
}

const normalize = (text: string) => text.toLowerCase().replace(/\s/g, '');

/** Whether a search finds a name, whatever its capitals and blanks. */
export const matchesSearch = (name: string, searchText: string) =>
  normalize(name).includes(normalize(searchText));

/** Cameras of other makers are no type of the cloud's: a search alone finds them. */
export const cameraType: ChosenType = {
  identifier: 'CCTV_CAMERA',
  alias_name: 'CCTV Camera',
  dimmers: [],
};

/**
 * How a type's setup goes on; undefined when this application does not know its platform. Where the phone
 * cannot broadcast, a device is told the Wi-Fi on its own access point.
 */
export function findNextStep(type: DeviceType, canBroadcast: boolean) {
  if (type === cameraType) return 'camera';
  const { identifier, third_party_device_type: platform, base_device_type } = type;
  switch (platform ?? THIRD_PARTY_DEVICE_TYPES.NONE) {
    case THIRD_PARTY_DEVICE_TYPES.TongTong:
      return identifier in TT_GATEWAYS ? 'gateway' : 'lock';
    case THIRD_PARTY_DEVICE_TYPES.Ty:
      return 'pair';
    case THIRD_PARTY_DEVICE_TYPES.NONE:
      return canBroadcast && (base_device_type?.smart_config_support ?? 0) > 0
        ? 'reset'
        : 'identify';
    default:
      return undefined;
  }
}
