/** A thermostat's report: power, wanted and room temperature in degrees Celsius, mode and fan speed. */
export type ThermostatState = Partial<Record<'p' | 't' | 'rt' | 'm' | 'f', number>>;

export type ThermostatKey = 'on' | 'off' | 'warmer' | 'cooler' | 'mode' | 'fan';

/** A key of the dictionary. */
/** As remotes of air conditioners name their modes. */
export const modeName = (mode: number) => ['COOL', 'HEAT'][mode] ?? 'DRY';
export const fanSpeedLabel = (speed: number) =>
  ['ThermostatPage.auto', 'ThermostatPage.high', 'ThermostatPage.medium'][speed] ??
  'ThermostatPage.low';
/** How many bars of the gauge stand for a speed. */
export const fanBars = (speed: number) => [0, 3, 2][speed] ?? 1;

/** The known state with what a report tells; fields that it lacks stay. */
export function mergeReport(known: ThermostatState, report: unknown): ThermostatState {
  const state = { ...known };
  const fields = Object(report) as Record<string, unknown>;
  for (const field of ['p', 't', 'rt', 'm', 'f'] as const) {
    const value = fields[field];
    if (typeof value === 'number' && Number.isFinite(value)) state[field] = value;
  }
  // Zero is what it says before it was set.
  if (state.t === 0) state.t = 16;
  return state;
}

/**
 * What a key sends: one step on from the last report, from an unknown mode or speed to the first.
 * Undefined as long as none has told where it stands.
 */
export function toCommand({ t, m, f }: ThermostatState, key: ThermostatKey) {
  const command = (act: 1 | 2 | 3 | 4, val?: number) =>
    val === undefined ? undefined : { act, val };
  switch (key) {
    case 'on':
      return command(1, 1);
    case 'off':
      return command(1, 0);
    case 'warmer':
      return command(2, t && t + 0.5);
    case 'cooler':
      return command(2, t && t - 0.5);
    case 'mode':
      return command(3, m === undefined ? m : m < 2 ? m + 1 : 0);
    case 'fan':
      return command(4, f === undefined ? f : f < 3 ? f + 1 : 0);
  }
}
