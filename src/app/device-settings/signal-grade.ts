/** Lower limits in dBm, from the strongest signal down. */
const grades = [
  [-20, ''],
  [-67, 'DeviceHealthPage.excellent'],
  [-70, 'DeviceHealthPage.veryGood'],
  [-80, 'DeviceHealthPage.average'],
  [-90, 'DeviceHealthPage.poor'],
  [-95, 'DeviceHealthPage.veryPoor'],
  [-Infinity, 'DeviceHealthPage.almostNothing'],
] as const;

/** A dictionary key; empty for values above -20 dBm, which no radio receives. */
export const signalGrade = (strength: number) =>
  grades.find(([limit]) => strength > limit)?.[1] ?? 'DeviceHealthPage.almostNothing';
