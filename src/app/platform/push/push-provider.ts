/** The provider through which the cloud sends its notifications to this phone. */
export abstract class PushProvider {
  /** Asks the user whether notifications may be shown; answers as what the provider knows this phone. */
  abstract start(appId: string): Promise<{ userId?: string }>;
  /** Also tells of the notification whose tapping started the application. */
  abstract onOpened(handler: (opened: object) => void): void;
  /** From now on this phone receives what is meant for the user. */
  abstract setExternalUserId(user: string): Promise<void>;
  abstract removeExternalUserId(): Promise<void>;
}
