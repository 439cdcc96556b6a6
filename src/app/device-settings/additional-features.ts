import { SupportedFeatures } from '../core/model/device-config';
import { Choice } from '../ui/prompts/pick-one';

export type FeatureValue = boolean | number | string;

interface Feature {
  /** The feature's name in change requests, where it differs from the key. */
  actualName?: string;
  /** Without options the feature is a toggle. Labels are dictionary keys or plain text. */
  options?: Choice<number | string>[] | undefined;
  /** Applied as soon as the cloud accepts the change, as the device may not confirm it. */
  needsNoConfirmation?: true;
  /** The feature's data point on doorbells of the camera platform. */
  dp_code?: number;
}

/** Values count from 1 by default. */
const toChoices = (labels: string[], getValue = (index: number): number | string => index + 1) =>
  labels.map((label, index) => ({ label, value: getValue(index) }));
const multipleOfTen = (index: number) => (index + 1) * 10;

/** The additional features of all device types, in the order in which they are requested. */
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
  // The data point is not known, so no doorbell offers this feature yet.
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

/** Comma-separated, as the cloud expects them. */
export const featureNames = Object.keys(additionalFeaturesConfig).join(',');

export interface FeatureState extends Feature {
  key: string;
  /** Undefined if none of the options matches. */
  value: FeatureValue | undefined;
  /** False if the cloud sends no state for the feature. */
  canChange: boolean;
}

/** The cloud may have stored a number as text. */
const parseValue = ({ options }: Feature, value: unknown) =>
  options
    ? options.find((option) => String(option.value) === String(value))?.value
    : value === true || value === 1;

/** The additional features of a device of this platform, in the cloud's order. */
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

/** The additional features of a doorbell, with the values of its data points. */
export const doorbellFeatures = (dps: Record<string, unknown> = {}): FeatureState[] =>
  Object.entries(additionalFeaturesConfig).flatMap(([key, feature]) => {
    if (feature.dp_code === undefined) return [];
    const reported = dps[feature.dp_code];
    const value = parseValue(feature, feature.options ? reported || defaultChoice : reported);
    return { ...feature, key, value, canChange: true };
  });
