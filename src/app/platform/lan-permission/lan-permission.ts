/** Access to devices on the LAN. Only Android 17 and later let the application ask for it. */
export abstract class LanPermission {
  /** "prompt": the user has not been asked yet. */
  abstract state(): Promise<'granted' | 'prompt' | 'denied'>;
  /** Asks the user; resolves when they have answered. */
  abstract request(): Promise<void>;
  /** Opens the phone's settings of this application. */
  abstract openSettings(): Promise<void>;
}
