/** What a phone answers for a facility that no plugin of this build offers. */
export const noPlugin = (facility: string) => () =>
  Promise.reject<never>(new Error(`This build has no plugin for ${facility}`));
