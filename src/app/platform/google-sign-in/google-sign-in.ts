export interface GoogleAccount {
  /** With it the cloud speaks to Google in the user's name. */
  serverAuthCode?: string | undefined;
  idToken?: string | undefined;
  accessToken?: string | undefined;
}

/** The user's Google account on this phone. */
export abstract class GoogleSignIn {
  /** Asks the user only where the phone cannot answer alone; rejects when nobody signs in. */
  abstract signIn(options: { webClientId: string; scopes: string }): Promise<GoogleAccount>;
  abstract signOut(): Promise<void>;
}
