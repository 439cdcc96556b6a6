/** A device reports the effect of a command at most this long before or after the cloud's response. */
export const effectDelayMs = 2000;

/**
 * Whether somebody else has made the last change since a command. The most recent one is the effect of an
 * older command to which the cloud has just responded.
 */
export const isChangedByOthers = (changedMs: number, sinceMs: number): boolean =>
  changedMs > sinceMs && Date.now() - changedMs > effectDelayMs;
