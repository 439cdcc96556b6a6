/*
 * Opens the modal screens that belong to the lock on display and ties each screen name to the
 * inputs it needs. The opener looks up the loader for a name, waits for the component's code to
 * arrive, then hands the component, a copy of its inputs and the shown lock's injector to the
 * modal opener. The generic parameter makes the compiler check the inputs against the chosen
 * screen.
 */
import { inject, Type } from '@angular/core';
import { modalOpener } from '../../core/dialogs/modal-opener';
import { CredentialKind, ListedCredential } from '../credentials/credential';
import { ShownLock } from '../frame/shown-lock';

/** Inputs of each screen, besides the lock. */
interface ScreenInputs {
  addFingerprint: object;
  /** `byGateway`: sent through a gateway instead of over Bluetooth. */
  addPasscode: { byGateway: boolean };
  addKeycard: object;
  credentialDetails: { kind: CredentialKind; credential: ListedCredential };
  autoLockTime: object;
  calibrateLock: object;
  operations: object;
  lockSound: object;
  passageMode: { byGateway: boolean };
  remoteUnlock: object;
}
export type LockScreen = keyof ScreenInputs;

/**
 * Each entry is a function, so a screen's code is imported when that screen is first opened, not
 * together with this module. The Record type makes a screen without a loader a compile error.
 */
const screens: Record<LockScreen, () => Promise<Type<unknown>>> = {
  addFingerprint: async () =>
    (await import('../credentials/add-fingerprint.modal')).AddFingerprintPage,
  addPasscode: async () => (await import('../credentials/add-passcode.modal')).AddPassscodePage,
  addKeycard: async () => (await import('../credentials/add-keycard.modal')).AddKeycardPage,
  credentialDetails: async () =>
    (await import('../credentials/credential-details.modal')).FingerprintDetailsPage,
  autoLockTime: async () => (await import('../settings/auto-lock-time.modal')).AutoLockTimePage,
  calibrateLock: async () => (await import('../settings/calibrate-lock.modal')).CalibrateLockPage,
  operations: async () => (await import('../settings/operations-lock.modal')).OperationsLockPage,
  lockSound: async () => (await import('../settings/lock-sound.modal')).LockSoundPage,
  passageMode: async () => (await import('../settings/passage-mode.modal')).PassageModePage,
  remoteUnlock: async () => (await import('../settings/remote-unlock.modal')).RemoteUnlockPage,
};

/** Opens screens for the shown lock. Resolves when the screen has closed. */
export function lockScreenOpener() {
  // Because of this call the opener has to be created in an injection context, such as a field
  // initializer; the function it returns can run later from event handlers.
  const { injector } = inject(ShownLock);
  const open = modalOpener();
  return async <Screen extends LockScreen>(screen: Screen, inputs: ScreenInputs[Screen]) => {
    const component = await screens[screen]();
    await open({ component, componentProps: { ...inputs }, injector });
  };
}
