/** Push notifications from the cloud. */
export abstract class PushProvider {
  /** Asks the user for permission. Returns the phone's id at the provider. */
  abstract start(appId: string): Promise<{ userId?: string }>;
  /** Whether the phone shows notifications. Resolves when the user has answered the question of `start`. */
  abstract readPermission(): Promise<boolean>;
  /** Opens the phone's settings for notifications of this application. */
  abstract openSettings(): Promise<void>;
  /** Also reports the notification that started the application when the user tapped it. */
  abstract onOpened(handler: (opened: object) => void): void;
  /** Sends the user's notifications to this phone, as soon as `start` allows it. */
  abstract setExternalUserId(user: string): void;
  abstract removeExternalUserId(): void;
}
