import { AppConstants } from '../core/brand/app-constants';
import { DeviceType } from '../core/model/device-type';
import { ChosenType } from './new-device';

const { device_types, THIRD_PARTY_DEVICE_TYPES, TT_GATEWAYS, WUBO_DEVICE_CONNECTIVITY_TYPES } =
  AppConstants;
const { GSM } = WUBO_DEVICE_CONNECTIVITY_TYPES;

/** Types as shown in the catalogue: unique, sorted, and without the version in their names. */
export function toCatalogue(types: DeviceType[]): ChosenType[] {
  const shownIdentifiers = new Set<string>();
  // A GSM type may share its identifier with a Wi-Fi type.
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

/** Ignores case and spaces. */
export const matchesSearch = (name: string, searchText: string) =>
  normalize(name).includes(normalize(searchText));

/** Cameras with a stream URL are not in the cloud's list: only a search finds them. */
export const cameraType: ChosenType = {
  identifier: 'CCTV_CAMERA',
  alias_name: 'CCTV Camera',
  dimmers: [],
};

/**
 * The next setup step for a type; undefined if its vendor is not supported. Without broadcast,
 * devices are configured on their access point.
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
