import { EnergyPoint } from '../model/device';

/** Newest first, varying around the average. */
const points = (
  newest: number,
  oldest: number,
  average: number,
  fixedValues: Record<number, number>,
): EnergyPoint[] =>
  Array.from({ length: newest - oldest + 1 }, (_, index) => newest - index).map((_id) => ({
    _id,
    avg_energy: fixedValues[_id] ?? Math.round(average * (1 + 0.4 * Math.sin(_id * 1.3))),
  }));

/** Energy data of the demo account, in watt-seconds by hour and by day. */
export const demoEnergy: Record<string, EnergyPoint[] | undefined> = {
  today: points(18, 0, 1_300_000, { 18: 1_758_584, 0: 513_669 }),
  month: points(31, 1, 80_000_000, { 31: 12_684_037, 24: 147_552_441, 1: 56_156_422 }),
};
