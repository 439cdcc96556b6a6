import { SupportedFeatures } from '../core/model/device-config';
import { Choice } from '../ui/prompts/pick-one';

export type FeatureValue = boolean | number | string;

interface Feature {
  /** What a change names, where that is not the key by which the cloud is asked. */
  actualName?: string;
  /** Without any it is switched on and off; labels are keys of the dictionary or stand as they are. */
  options?: Choice<number | string>[] | undefined;
  /** It counts when the cloud agrees: the device may say nothing. */
  needsNoWord?: true;
  /** A door bell of the camera platform has it, under this data point. */
  dp_code?: number;
}

/** The values count from 1 unless they are given. */
const oneOf = (labels: string[], valueOf = (place: number): number | string => place + 1) =>
  labels.map((label, place) => ({ label, value: valueOf(place) }));
const tens = (place: number) => (place + 1) * 10;

/** All that devices of some type can do besides, in the order in which the cloud is asked. */
export const additionalFeaturesConfig: Record<string, Feature> = {
  increased_switch_delay: {},
  virtual_switch_override: {},
  disable_led_lights: {},
  light_manual_toggle: {},
  use_dimmer_1: { actualName: 'dimmer_disable' },
  dbm: {},
  rgb_conf: {
    options: oneOf([
      'RGBW',
      'AddtionalSettingsPage.rgbWarm',
      'RGB',
      'GRB',
      'GRBW',
      'AddtionalSettingsPage.grbWarm',
    ]),
  },
  curtain_inverse_mode_support: {},
  curtain_opertaion_mode_support: {
    options: oneOf([
      'AddtionalSettingsPage.mode1',
      'AddtionalSettingsPage.mode2',
      'AddtionalSettingsPage.mode3',
      'AddtionalSettingsPage.mode4',
      'AddtionalSettingsPage.mode5',
    ]),
  },
  ty_doorbell_status_indicator: { dp_code: 101 },
  ty_doorbell_flip_screen: { dp_code: 103 },
  // Nobody knows its data point, so that no door bell offers it yet.
  ty_doorbell_talk_mode: {
    options: oneOf(['AddtionalSettingsPage.oneWay', 'AddtionalSettingsPage.twoWay'], tens),
  },
  ty_doorbell_low_battery: {
    options: oneOf(['10%', '20%', '30%', '40%', '50%'], tens),
    dp_code: 147,
  },
  ty_doorbell_detection_alarm: { dp_code: 170 },
  ty_doorbell_pir: {
    options: oneOf(
      [
        'AddtionalSettingsPage.off',
        'AddtionalSettingsPage.low',
        'AddtionalSettingsPage.medium',
        'AddtionalSettingsPage.high',
      ],
      String,
    ),
    dp_code: 152,
  },
  rgb_switch_override: {
    options: oneOf(['RGB', 'AddtionalSettingsPage.regulator']),
    needsNoWord: true,
  },
};

/** As the cloud is asked for them. */
export const allFeatures = Object.keys(additionalFeaturesConfig).join(',');

export interface ShownFeature extends Feature {
  key: string;
  /** Undefined when none of the options is chosen. */
  value: FeatureValue | undefined;
  /** Nobody can change what the cloud tells no state of. */
  canChange: boolean;
}

/** Whoever keeps the value may have made a text of a number. */
const valueIn = ({ options }: Feature, value: unknown) =>
  options
    ? options.find((option) => String(option.value) === String(value))?.value
    : value === true || value === 1;

/** What a device of the platform can do besides, in the order of the cloud's answer. */
export const featuresOf = (settings: SupportedFeatures = {}): ShownFeature[] =>
  Object.entries(settings).flatMap(([key, told]) => {
    const feature = Object.hasOwn(additionalFeaturesConfig, key) && additionalFeaturesConfig[key];
    if (!feature || told?.supported !== true) return [];
    const value = valueIn(feature, feature.options ? told.data?.value : told.data?.isEnabled);
    return { ...feature, key, value, canChange: !!told.data };
  });

const usualChoice = 20;

/** What a door bell can do besides; the values are those of its data points. */
export const bellFeatures = (dps: Record<string, unknown> = {}): ShownFeature[] =>
  Object.entries(additionalFeaturesConfig).flatMap(([key, feature]) => {
    if (feature.dp_code === undefined) return [];
    const told = dps[feature.dp_code];
    const value = valueIn(feature, feature.options ? told || usualChoice : told);
    return { ...feature, key, value, canChange: true };
  });
