import { SwitchAppliance } from '../core/model/device';

/** A colour "#rrggbb" and its duration in milliseconds. */
export interface PatternStep {
  color: string;
  duration: number;
}

export interface LightPattern {
  /** Undefined until the cloud has stored the pattern. */
  _id?: string | undefined;
  name: string;
  /** Built in for every light and never stored; `name` is then a translation key. */
  preset: boolean;
  transitionTime?: number;
  pattern: PatternStep[];
}

export type StoredPattern = NonNullable<SwitchAppliance['patterns']>[number];

const equalSteps = (colours: string, duration: number): PatternStep[] =>
  colours.split(' ').map((color) => ({ color, duration }));

export const PATTERN_PRESETS: readonly LightPattern[] = [
  {
    _id: '584127750a61d20afeb5eeb6',
    name: 'ColorPickerPage.rgbFun',
    preset: true,
    transitionTime: 80,
    pattern: equalSteps('#FF0000 #00FF00 #0000FF #FFDB03 #E86025 #DF36FF #0768EB #14FF5A', 500),
  },
  {
    _id: '584127750a61d20afeb5eeb7',
    name: 'ColorPickerPage.rgbFun2',
    preset: true,
    transitionTime: 80,
    pattern: equalSteps('#FF0000 #00FF00 #0000FF', 200),
  },
];

/** Serializes the steps for lights and the cloud: "#ff0000,500,#0000ff,500". */
export const patternText = (pattern: readonly PatternStep[]) =>
  pattern.flatMap(({ color, duration }) => [color, duration]).join(',');

/** The built-in patterns followed by the light's own. */
export const withPresets = (stored: readonly StoredPattern[]): LightPattern[] => [
  ...PATTERN_PRESETS,
  ...stored.map(({ _id, name, pattern }) => ({
    _id,
    name,
    preset: false,
    pattern: parseSteps(pattern),
  })),
];

export const toStoredPatterns = (shown: readonly LightPattern[]): StoredPattern[] =>
  shown
    .filter(({ preset }) => !preset)
    .map(({ _id, name, pattern }) => ({
      ...(_id && { _id }),
      name,
      pattern: patternText(pattern),
    }));

const parseSteps = (text?: string): PatternStep[] =>
  Array.from((text ?? '').matchAll(/([^,]+),(\d+)/g), ([, color = '', duration]) => ({
    color,
    duration: Number(duration),
  }));
