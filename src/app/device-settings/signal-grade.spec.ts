/*
 * Checks both sides of the limits: a value equal to a limit gets the next grade down, so -66 is
 * excellent and -67 veryGood.
 */
import { signalGrade } from './signal-grade';

describe('signalGrade', () => {
  const cases: [strength: number, grade: string][] = [
    [-19.5, ''],
    [-20, 'excellent'],
    [-66, 'excellent'],
    [-67, 'veryGood'],
    [-69.5, 'veryGood'],
    [-70, 'average'],
    [-80, 'poor'],
    [-90, 'veryPoor'],
    [-94.99, 'veryPoor'],
    [-95, 'almostNothing'],
  ];
  it.each(cases)('grades %s dBm as "%s"', (strength, grade) => {
    // An empty grade stays empty instead of becoming a bare prefix.
    expect(signalGrade(strength)).toBe(grade && `DeviceHealthPage.${grade}`);
  });
});
