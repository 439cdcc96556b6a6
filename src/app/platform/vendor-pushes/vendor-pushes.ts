export interface NotificationChannel {
  id: string;
  name: string;
  description: string;
  sound: string;
}

/** Pushes that the outside platforms of door bells and cameras send to an Android phone. */
export abstract class VendorPushes {
  /** Its notifications are important and seen by everyone, with light and vibration. */
  abstract createChannel(channel: NotificationChannel): Promise<void>;
  /** Tells the phone's address for pushes, and each new one. */
  abstract onToken(handler: (token: string) => void): void;
  /** `launched` marks the push whose tapping brought the application to the front. */
  abstract onPush(handler: (data: object, launched: boolean) => void): void;
}
