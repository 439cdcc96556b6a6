/** Requests of other applications to link the user's accounts. */
export abstract class AccountLink {
  /** Whether the application was started by such a request from a trusted caller. */
  abstract isRequested(): Promise<boolean>;
  /** Sends the result to the caller. */
  abstract respond(value: unknown): Promise<void>;
}

export interface CallingApp {
  packageName?: string;
  /** SHA-256 of the signing certificate, in hexadecimal digits. */
  certificate?: string;
}

const googleAssistantPackage = 'com.google.android.googlequicksearchbox';

/**
 * Only Google Assistant gets an authorisation code, as the code gives control of the home. The
 * certificate is checked because any application can use the package name.
 */
export const isGoogleAssistant = (caller: CallingApp | null | undefined) =>
  caller?.packageName === googleAssistantPackage &&
  caller.certificate?.replaceAll(':', '').toLowerCase() === ASSISTANT_CERTIFICATE;
