/** Sends uncaught errors to the developers. */
export abstract class CrashReports {
  /** Returns the id of the report. */
  abstract report(error: unknown): Promise<string>;
}
