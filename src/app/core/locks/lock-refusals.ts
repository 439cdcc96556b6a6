/** Texts for the lock's error codes that users can do something about. */
export const knownRefusals: Record<string, string | undefined> = {
  '0x400': 'LockFrame.outOfReach',
  '0x401': 'FingerprintDetailsPage.lockBusy',
};

/** Whether the lock has responded, but does not accept the access data. */
export const isAccessRefused = ({ message }: Error) =>
  /^-?\d/.test(message) && !knownRefusals[message];

/** Said when the lock accepts no phone of this home any more. */
export const accessLostText = 'RemoteUnlockPage.accessLost';
