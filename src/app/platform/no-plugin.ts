/**
 * Rejects for a feature without a plugin on phones. `message` is a dictionary key if users can see
 * it, otherwise a text for the log.
 */
export const noPlugin = (message: string) => () => Promise.reject<never>(new Error(message));
