export interface NotificationChannel {
  id: string;
  name: string;
  description: string;
  sound: string;
}

/** Push messages of doorbells and cameras, sent by their vendor's platform to Android phones. */
export abstract class VendorPushes {
  /** Creates a channel of high importance, with light and vibration. */
  abstract createChannel(channel: NotificationChannel): Promise<void>;
  /** Reports the phone's push token, and each new one. */
  abstract onToken(handler: (token: string) => void): void;
  /** `launched`: the user opened the application by tapping the message. */
  abstract onPush(handler: (data: object, launched: boolean) => void): void;
}
