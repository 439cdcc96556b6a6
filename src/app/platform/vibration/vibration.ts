/**
 * Contract for vibrating for some milliseconds; callers get nothing to wait for.
 */
export abstract class Vibration {
  abstract vibrate(durationMs: number): void;
}
