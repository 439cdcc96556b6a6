/** From the strongest down: what is stronger than so many dBm deserves the grade. */
const grades = [
  [-20, ''],
  [-67, 'DeviceHealthPage.excellent'],
  [-70, 'DeviceHealthPage.veryGood'],
  [-80, 'DeviceHealthPage.average'],
  [-90, 'DeviceHealthPage.poor'],
  [-95, 'DeviceHealthPage.veryPoor'],
  [-Infinity, 'DeviceHealthPage.almostNothing'],
] as const;

/** Nothing for what no radio receives. */
export const signalGrade = (strength: number) =>
  grades.find(([limit]) => strength > limit)?.[1] ?? 'DeviceHealthPage.almostNothing';
