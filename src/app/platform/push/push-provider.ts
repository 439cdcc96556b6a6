/** The provider through which the cloud sends its notifications to this phone. */
export abstract class PushProvider {
  /** From now on this phone receives what is meant for the user. */
  abstract setExternalUserId(user: string): Promise<void>;
  abstract removeExternalUserId(): Promise<void>;
}
