import { inject } from '@angular/core';
import { GoogleSignIn } from '../../platform/google-sign-in/google-sign-in';
import { NavService } from '../pages/nav.service';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { LocalService } from '../storage/local.service';
import { TyService } from '../cameras/ty.service';

/** Signs the user out, tells the cloud if it can be reached, and opens the sign-in screen. */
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
      google.signOut().catch((error: unknown) => console.info('Still signed in to Google', error));
    const notification_id = local.getOneSignalIds()?.userId;
    await new Promise<unknown>((told) =>
      ds.postLogout({ notification_id }, told, told, true, true),
    );
    void ty.logout();
    await session
      .end()
      .catch((error: unknown) => console.error('The session did not end cleanly', error));
    await navCtrl.navigateRoot('LoginPage');
  };
}
