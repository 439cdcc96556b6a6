/*
 * Signs in without asking the user: each call reads the simulator's current state, and signIn
 * rejects if it holds no account. Signing out is only reported, not applied here.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { GoogleAccount, GoogleSignIn } from './google-sign-in';

/** The simulator's `google` state is the account that is signed in. */
@Service()
export class BrowserGoogleSignIn implements GoogleSignIn {
  private readonly simulator = inject(SimulatorLink);

  async signIn() {
    const account = this.simulator.get<GoogleAccount | null>('google');
    if (!account) throw new Error('No Google account is signed in');
    return account;
  }

  async signOut() {
    this.simulator.report('google-sign-out');
  }
}
