import { inject } from '@angular/core';
import { GoogleSignIn } from '../../platform/google-sign-in/google-sign-in';
import { NavService } from '../pages/nav.service';
import { LoaderService } from '../dialogs/loader.service';
import { Say } from '../dialogs/say.service';
import { CloudConnection } from '../rest/cloud-connection';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { WriteQueue } from '../rest/write-queue';
import { LocalService } from '../storage/local.service';
import { TyService } from '../cameras/ty.service';

/** How long signing out waits for what the user has changed, and then for the cloud. */
const maxWaitMs = 8000;

/** Returns a function that signs the user out, also offline, and opens the sign-in screen. */
export function signOut() {
  const connection = inject(CloudConnection);
  const ds = inject(DataService);
  const local = inject(LocalService);
  const session = inject(SessionService);
  const google = inject(GoogleSignIn);
  const loader = inject(LoaderService);
  const say = inject(Say);
  const ty = inject(TyService);
  const writes = inject(WriteQueue);
  const navCtrl = inject(NavService);

  const finishWrites = async () => {
    if (connection.online() && !(await writes.finish(maxWaitMs)))
      say.longToast('CloudRequests.unfinished');
  };

  return async () => {
    const hasSessionEnded = session.watchForChange();
    const notification_id = local.getOneSignalIds()?.userId;
    const logout = () =>
      new Promise<unknown>((resolve) =>
        ds
          .withOptions({ timeoutMs: maxWaitMs, silent: true })
          .postLogout({ notification_id }, resolve, resolve, false, true),
      );
    await loader.during(finishWrites().then(() => (hasSessionEnded() ? undefined : logout())));
    // The cloud has ended the session meanwhile, and another user may have signed in.
    if (hasSessionEnded()) return;
    const login = local.getUserLoginObject();
    if (login && login.loginType === 'google')
      google
        .signOut()
        .catch((error: unknown) => console.info('Signing out of Google failed', error));
    void ty.logout();
    // Copies the user's unfinished work on this phone, then deletes everything else.
    await session
      .end()
      .catch((error: unknown) => console.error('The session did not end cleanly', error));
    await navCtrl.navigateRoot('LoginPage');
  };
}
