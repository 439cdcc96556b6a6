const timeoutMs = 4000;

/** Resolves to undefined when the promise takes more than a few seconds. */
export const undefinedOnTimeout = <Value>(promise: Promise<Value>): Promise<Value | undefined> =>
  Promise.race([promise, new Promise<undefined>((resolve) => setTimeout(resolve, timeoutMs))]);
