/*
 * Signs in through the native plugin, which is initialized before each sign-in because the client
 * ID and scopes arrive with the call.
 */
import { Service } from '@angular/core';
import { GoogleSignIn as Plugin } from '@capawesome/capacitor-google-sign-in';
import { GoogleSignIn } from './google-sign-in';

@Service()
export class PhoneGoogleSignIn implements GoogleSignIn {
  async signIn({ webClientId, scopes }: { webClientId: string; scopes: string }) {
    // Scopes are separated by single spaces: "email profile" becomes ["email", "profile"].
    await Plugin.initialize({ clientId: webClientId, scopes: scopes.split(' ') });
    const { serverAuthCode, idToken, accessToken } = await Plugin.signIn();
    return {
      serverAuthCode: serverAuthCode ?? undefined,
      idToken,
      accessToken: accessToken ?? undefined,
    };
  }

  signOut = () => Plugin.signOut();
}
