import { inject, Service } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { HttpErrorObject, isResponseLost } from '../../core/model/http-error';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { whenOnline } from '../../core/pages/refresh';
import { DataService } from '../../core/rest/data.service';
import { SessionService } from '../../core/rest/session.service';
import { LocalService } from '../../core/storage/local.service';

/** What a sign-in with the new password has shown. */
type SignInResult = 'changed' | 'failed' | 'unknown' | 'aborted';
/** `refusal` is the cloud's reason. After 'aborted' the session has ended: nothing is stored or told. */
export type PasswordChangeResult = SignInResult | { refusal: string };

interface Passwords {
  old_password: string | undefined;
  new_password: string | undefined;
}

/**
 * Changes the user's password. If the response is lost, a sign-in with the new password finds out
 * whether it was changed; without a connection, that happens once the cloud is back.
 */
@Service()
export class PasswordChange {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService);
  private pendingChange?: { password: string; session: number } | undefined;

  constructor() {
    whenOnline(() => void this.verifyPendingChange());
  }

  async change(passwords: Passwords): Promise<PasswordChangeResult> {
    this.pendingChange = undefined;
    const { new_password: password = '' } = passwords;
    const result = await new Promise<PasswordChangeResult>((done) =>
      this.ds.postUpdatePass(
        passwords,
        ({ status, err = '' }) => done(status === 0 ? { refusal: err } : 'changed'),
        (failure) => {
          if (isResponseLost(failure)) void this.verifyBySignIn(password).then(done);
          else done(failure?.aborted ? 'aborted' : 'failed');
        },
      ),
    );
    if (result === 'changed') this.storeForRelogin(password);
    if (result === 'unknown') this.pendingChange = { password, session: this.session.endedCount() };
    return result;
  }

  private readonly verifyPendingChange = exclusiveAction(async () => {
    const { pendingChange } = this;
    if (pendingChange?.session !== this.session.endedCount()) return;
    const result = await this.verifyBySignIn(pendingChange.password);
    if (result === 'unknown' || result === 'aborted') return;
    if (pendingChange !== this.pendingChange) return;
    this.pendingChange = undefined;
    if (result === 'changed') this.storeForRelogin(pendingChange.password);
    this.say.longToast(
      result === 'changed' ? 'ChangePasswordPage.updateSuccess' : 'ChangePasswordPage.failed',
    );
  });

  private verifyBySignIn(password: string): Promise<SignInResult> {
    const login = this.local.getUserLoginObject();
    return new Promise((done) => {
      const refused = (failure?: HttpErrorObject) => {
        if (failure?.aborted) done('aborted');
        else done(failure?.status === 401 ? 'failed' : 'unknown');
      };
      if (login) this.ds.postLogin({ ...login, password }, () => done('changed'), refused, true);
      else done('unknown');
    });
  }

  /** The automatic sign-in uses the stored password. */
  private storeForRelogin(password: string) {
    const login = this.local.getUserLoginObject();
    if (login && login.password) this.local.setUserLoginObject({ ...login, password });
  }
}
