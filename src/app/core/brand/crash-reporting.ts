/**
 * A read-only options object whose single flag is fixed to true.
 */
export const crashReportingOptions = { dsn: true } as const;
