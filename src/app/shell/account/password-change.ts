import { inject, Service } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { HttpErrorObject, hasResponse } from '../../core/model/http-error';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { whenOnline } from '../../core/pages/refresh';
import { DataService } from '../../core/rest/data.service';
import { SessionService } from '../../core/rest/session.service';
import { LocalService } from '../../core/storage/local.service';

/** What became of a change: the cloud's reason when it refused one. */
export type PasswordChangeResult = 'changed' | 'failed' | 'unknown' | { refusal: string };

interface Passwords {
  old_password: string | undefined;
  new_password: string | undefined;
}

/**
 * Changes the user's password. When the answer is lost, a sign-in with the new one tells whether it
 * counts; as long as nothing can tell, it is tried again when the cloud is back.
 */
@Service()
export class PasswordChange {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService);
  private unconfirmed?: { password: string; session: number } | undefined;

  constructor() {
    whenOnline(() => void this.confirmLater());
  }

  async change(passwords: Passwords): Promise<PasswordChangeResult> {
    this.unconfirmed = undefined;
    const { new_password: password = '' } = passwords;
    const outcome = await new Promise<PasswordChangeResult>((done) =>
      this.ds.postUpdatePass(
        passwords,
        ({ status, err = '' }) => done(status === 0 ? { refusal: err } : 'changed'),
        (failure) =>
          hasResponse(failure) ? done('failed') : void this.verifyBySignIn(password).then(done),
      ),
    );
    if (outcome === 'changed') this.storeForRelogin(password);
    if (outcome === 'unknown') this.unconfirmed = { password, session: this.session.endedCount() };
    return outcome;
  }

  private readonly confirmLater = exclusiveAction(async () => {
    const { unconfirmed } = this;
    if (unconfirmed?.session !== this.session.endedCount()) return;
    const outcome = await this.verifyBySignIn(unconfirmed.password);
    if (outcome === 'unknown' || unconfirmed !== this.unconfirmed) return;
    this.unconfirmed = undefined;
    if (outcome === 'changed') this.storeForRelogin(unconfirmed.password);
    this.say.longToast(
      outcome === 'changed' ? 'ChangePasswordPage.updateSuccess' : 'ChangePasswordPage.failed',
    );
  });

  private verifyBySignIn(password: string): Promise<'changed' | 'failed' | 'unknown'> {
    const login = this.local.getUserLoginObject();
    return new Promise((done) => {
      const refused = (failure?: HttpErrorObject) =>
        done(failure?.status === 401 ? 'failed' : 'unknown');
      if (login) this.ds.postLogin({ ...login, password }, () => done('changed'), refused, true);
      else done('unknown');
    });
  }

  /** The silent sign-in replays what is stored. */
  private storeForRelogin(password: string) {
    const login = this.local.getUserLoginObject();
    if (login && login.password) this.local.setUserLoginObject({ ...login, password });
  }
}
