/** The value that a device takes for a step of its dimmer: per cent, the top being 99. */
export const toDimmVal = (step: number, steps: number) =>
  step === steps ? 99 : (100 * step) / steps;

/** The step that a device's value stands for, also when the device cut off the fraction. */
export const fromDimmVal = (value: number, steps: number) =>
  value >= 99 ? steps : Math.max(1, Math.ceil(((Math.floor(value) + 1) * steps) / 100) - 1);
