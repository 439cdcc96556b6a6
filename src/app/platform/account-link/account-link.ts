/** Another application asks this one to link the user's accounts. */
export abstract class AccountLink {
  /** Whether such a request started the application. */
  abstract isRequested(): Promise<boolean>;
}
