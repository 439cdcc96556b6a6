import { inject } from '@angular/core';
import { GoogleSignIn } from '../../platform/google-sign-in/google-sign-in';
import { NavService } from '../pages/nav.service';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { LocalService } from '../storage/local.service';
import { TyService } from '../cameras/ty.service';

/** Returns a function that signs the user out, also offline, and opens the sign-in screen. */
export function signOut() {
  const ds = inject(DataService);
  const local = inject(LocalService);
  const session = inject(SessionService);
  const google = inject(GoogleSignIn);
  const ty = inject(TyService);
  const navCtrl = inject(NavService);

  return async () => {
    const login = local.getUserLoginObject();
    if (login && login.loginType === 'google')
      google
        .signOut()
        .catch((error: unknown) => console.info('Signing out of Google failed', error));
    const notification_id = local.getOneSignalIds()?.userId;
    const isOver = session.watchForChange();
    await new Promise<unknown>((resolve) =>
      ds.postLogout({ notification_id }, resolve, resolve, true, true),
    );
    // The cloud has ended the session meanwhile, and another user may have signed in.
    if (isOver()) return;
    void ty.logout();
    await session
      .end()
      .catch((error: unknown) => console.error('The session did not end cleanly', error));
    await navCtrl.navigateRoot('LoginPage');
  };
}
