import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { GoogleAccount, GoogleSignIn } from './google-sign-in';

/** The surroundings tell under `google` who is signed in there. */
@Service()
export class BrowserGoogleSignIn implements GoogleSignIn {
  private readonly simulator = inject(SimulatorLink);

  async signIn() {
    const account = this.simulator.get<GoogleAccount | null>('google');
    if (!account) throw new Error('Nobody is signed in to Google');
    return account;
  }

  async signOut() {
    this.simulator.report('google-sign-out');
  }
}
