/*
 * Checks which features the two builders return, and how raw values of mixed types turn into
 * option values and toggles.
 */
import { SupportedFeatures } from '../core/model/device-config';
import { deviceFeatures, doorbellFeatures, FeatureState } from './additional-features';

/**
 * Gives only the key when the feature can't be changed, so ['dbm'] also asserts that canChange is
 * false.
 */
const summarize = (features: FeatureState[]) =>
  features.map(({ key, value, canChange }) => (canChange ? [key, value] : [key]));

describe('additional features', () => {
  it('of a device are those that the cloud supports, with their current values', () => {
    // The key constructor exists on every plain object, so only the builder's test for own keys
    // keeps it out. The text '3' must become the option value 3, and 9 matches none of the options
    // 1 to 5.
    const settings = {
      rgb_conf: { supported: true, data: { value: '3' } },
      use_dimmer_1: { supported: true, data: { isEnabled: true } },
      dbm: { supported: true },
      disable_led_lights: { supported: false, data: { isEnabled: true } },
      light_manual_toggle: { data: { isEnabled: true } },
      curtain_opertaion_mode_support: { supported: true, data: { value: 9 } },
      unheard_of: { supported: true, data: { isEnabled: true } },
      constructor: { supported: true, data: { isEnabled: true } },
      increased_switch_delay: undefined,
    } as SupportedFeatures;
    expect(summarize(deviceFeatures(settings))).toEqual([
      ['rgb_conf', 3],
      ['use_dimmer_1', true],
      ['dbm'],
      ['curtain_opertaion_mode_support', undefined],
    ]);
    expect(deviceFeatures(undefined)).toEqual([]);
  });

  it('of a doorbell are read from its data points', () => {
    const values = (dps?: Record<string, unknown>) =>
      doorbellFeatures(dps).map(({ dp_code, value }) => [dp_code, value]);
    // The text '0' is truthy, so it is matched as it is and not replaced by the default. Data
    // point 103 is missing and therefore reads as false.
    expect(values({ 101: true, 147: 40, 152: '0', 170: false })).toEqual([
      [101, true],
      [103, false],
      [147, 40],
      [170, false],
      [152, '0'],
    ]);
    // Without data, features with options fall back to 20. That is an option of 147, but 152 only
    // has '0' to '3', hence undefined.
    expect(values().slice(2)).toEqual([
      [147, 20],
      [170, false],
      [152, undefined],
    ]);
  });
});
