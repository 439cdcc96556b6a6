/** Another application asks this one to link the user's accounts. */
export abstract class AccountLink {
  /** Whether such a request started the application, and came from one that may have the user's code. */
  abstract isRequested(): Promise<boolean>;
  /** Answers whoever asked. */
  abstract respond(value: unknown): Promise<void>;
}

export interface CallingApp {
  packageName?: string;
  /** SHA-256 of the certificate that it was signed with, in hexadecimal digits. */
  certificate?: string;
}

const googleAssistantPackage = 'com.google.android.googlequicksearchbox';

/**
 * The Google assistant alone is given codes: with one its owner commands the user's home. Its name can
 * be taken by anybody, its certificate by its owner alone.
 */
export const isGoogleAssistant = (caller: CallingApp | null | undefined) =>
  caller?.packageName === googleAssistantPackage &&
  caller.certificate?.replaceAll(':', '').toLowerCase() === ASSISTANT_CERTIFICATE;
