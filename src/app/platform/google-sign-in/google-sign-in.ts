export interface GoogleAccount {
  /** The cloud exchanges it for access to the user's Google account. */
  serverAuthCode?: string | undefined;
  idToken?: string | undefined;
  accessToken?: string | undefined;
}

/** The user's Google account on this phone. */
export abstract class GoogleSignIn {
  /** Asks the user if necessary. Rejects if they do not sign in. */
  abstract signIn(options: { webClientId: string; scopes: string }): Promise<GoogleAccount>;
  abstract signOut(): Promise<void>;
}
