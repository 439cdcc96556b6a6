/** Hands errors that nobody caught to those who can mend them. */
export abstract class CrashReports {
  /** Answers the report's id. */
  abstract report(error: unknown): Promise<string>;
}
