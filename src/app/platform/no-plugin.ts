/**
 * What a phone answers for a facility that has no plugin. `message` is a key of the dictionary where
 * the user may meet it, else a word for the log.
 */
export const noPlugin = (message: string) => () => Promise.reject<never>(new Error(message));
