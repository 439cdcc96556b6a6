import { SupportedFeatures } from '../core/model/device-config';
import { Choice } from '../ui/prompts/pick-one';

export type FeatureValue = boolean | number | string;

interface Feature {
  /** What a change names, where that is not the key by which the cloud is asked. */
  actualName?: string;
  /** Without any it is switched on and off; labels are keys of the dictionary or stand as they are. */
  options?: Choice<number | string>[] | undefined;
  /** It counts when the cloud agrees: the device may say nothing. */
  needsNoConfirmation?: true;
  /** A door bell of the camera platform has it, under this data point. */
  dp_code?: number;
}

/** The values count from 1 unless they are given. */
const toChoices = (labels: string[], getValue = (index: number): number | string => index + 1) =>
  labels.map((label, index) => ({ label, value: getValue(index) }));
const multipleOfTen = (index: number) => (index + 1) * 10;

/** All that devices of some type can do besides, in the order in which the cloud is asked. */
export const additionalFeaturesConfig: Record<string, Feature> = {
  increased_switch_delay: {},
  virtual_switch_override: {},
  disable_led_lights: {},
  light_manual_toggle: {},
  use_dimmer_1: { actualName: 'dimmer_disable' },
  dbm: {},
  rgb_conf: {
    options: toChoices([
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
    options: toChoices([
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
    options: toChoices(
      ['AddtionalSettingsPage.oneWay', 'AddtionalSettingsPage.twoWay'],
      multipleOfTen,
    ),
  },
  ty_doorbell_low_battery: {
    options: toChoices(['10%', '20%', '30%', '40%', '50%'], multipleOfTen),
    dp_code: 147,
  },
  ty_doorbell_detection_alarm: { dp_code: 170 },
  ty_doorbell_pir: {
    options: toChoices(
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
    options: toChoices(['RGB', 'AddtionalSettingsPage.regulator']),
    needsNoConfirmation: true,
  },
};

/** As the cloud is asked for them. */
export const featureNames = Object.keys(additionalFeaturesConfig).join(',');

export interface FeatureState extends Feature {
  key: string;
  /** Undefined when none of the options is chosen. */
  value: FeatureValue | undefined;
  /** Nobody can change what the cloud tells no state of. */
  canChange: boolean;
}

/** Whoever keeps the value may have made a text of a number. */
const parseValue = ({ options }: Feature, value: unknown) =>
  options
    ? options.find((option) => String(option.value) === String(value))?.value
    : value === true || value === 1;

/** What a device of the platform can do besides, in the order of the cloud's answer. */
export const deviceFeatures = (settings: SupportedFeatures = {}): FeatureState[] =>
  Object.entries(settings).flatMap(([key, setting]) => {
    const feature = Object.hasOwn(additionalFeaturesConfig, key) && additionalFeaturesConfig[key];
    if (!feature || setting?.supported !== true) return [];
    const value = parseValue(
      feature,
      feature.options ? setting.data?.value : setting.data?.isEnabled,
    );
    return { ...feature, key, value, canChange: !!setting.data };
  });

const defaultChoice = 20;

/** What a door bell can do besides; the values are those of its data points. */
export const doorbellFeatures = (dps: Record<string, unknown> = {}): FeatureState[] =>
  Object.entries(additionalFeaturesConfig).flatMap(([key, feature]) => {
    if (feature.dp_code === undefined) return [];
    const reported = dps[feature.dp_code];
    const value = parseValue(feature, feature.options ? reported || defaultChoice : reported);
    return { ...feature, key, value, canChange: true };
  });
