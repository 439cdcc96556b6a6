/** Devices expect per cent, with 99 as the maximum. */
export const toDimmVal = (step: number, steps: number) =>
  step === steps ? 99 : (100 * step) / steps;

/** The inverse of `toDimmVal`; devices may have cut off the fraction. */
export const fromDimmVal = (value: number, steps: number) =>
  value >= 99 ? steps : Math.max(1, Math.ceil(((Math.floor(value) + 1) * steps) / 100) - 1);
