import { inject, Service } from '@angular/core';
import { GoogleSignIn } from '../../platform/google-sign-in/google-sign-in';
import { Phone } from '../../platform/phone/phone';
import { googleSignInOptions } from '../brand/google-sign-in-options';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { Err, HttpErrorObject, makeErrObj, Ok } from '../model/http-error';
import { LoginSession } from '../model/user';
import { LocalService } from '../storage/local.service';
import { accountCalls } from './account.calls';
import { backoffMs } from './backoff';
import { Call } from './calls';
import { CloudConnection } from './cloud-connection';
import { SessionService } from './session.service';

/** Responses to a sign-in that no retry changes. */
const signInRefused = [400, 401, 403, 404];
/** A token renewed since then names all of the user's homes. */
const tokenFreshMs = 30_000;

interface Renewal {
  session?: LoginSession;
  failure?: HttpErrorObject;
}

/** Signs in again when the token is refused: once at a time, for all requests that need it. */
@Service()
export class SessionRenewal {
  private readonly connection = inject(CloudConnection);
  private readonly events = inject(EventsService);
  private readonly google = inject(GoogleSignIn);
  private readonly local = inject(LocalService);
  private readonly phone = inject(Phone);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService);

  private pending?: Promise<Renewal> | undefined;
  private ending?: Promise<void> | undefined;
  private renewedMs = -Infinity;
  /** Sign-ins without an answer since the last success. */
  private unanswered = 0;
  private reloading?: ReturnType<typeof setTimeout>;

  isTokenFresh = () => performance.now() - this.renewedMs < tokenFreshMs;

  /** `loader` is for callers without one of their own. */
  renew(send: (call: Call) => void, loader = false): Promise<Renewal> {
    this.pending ??= this.signIn(send, loader).finally(() => (this.pending = undefined));
    return this.pending;
  }

  private async signIn(send: (call: Call) => void, loader: boolean): Promise<Renewal> {
    const login = await this.local.loadUserLoginObject();
    // It cannot be read for now: the token stays refused, and the session goes on.
    if (login === null) return { failure: makeErrObj({ status: 401, statusText: '', body: '' }) };
    const answerOrThrow = (call: (ok: Ok<LoginSession>, err: Err) => Call) =>
      new Promise<LoginSession>((ok, err) => send(call(ok, err)));
    try {
      const session =
        login &&
        (await (login.loginType === 'google'
          ? this.signInWithGoogle(answerOrThrow, loader)
          : answerOrThrow((ok, err) => ({
              ...accountCalls.postLogin(login, ok, err, !loader),
              // Without an answer nothing may be loaded again: that would need the new token.
              silent: true,
            }))));
      // Signed out meanwhile: stay signed out.
      if ((this.local.getUserLoginObject() ?? '') !== login) return {};
      if (session) {
        await this.session.start(session, login);
        this.renewedMs = performance.now();
        this.unanswered = 0;
        return { session };
      }
    } catch (error) {
      const failure = error as HttpErrorObject;
      if (!signInRefused.includes(failure.status)) {
        if (!failure.status && !failure.aborted) this.reloadLater();
        return { failure };
      }
    }
    await this.endSession();
    return {};
  }

  /** Pages then load again, which starts the next attempt. */
  private reloadLater() {
    const hasSessionEnded = this.session.watchForChange();
    clearTimeout(this.reloading);
    this.reloading = setTimeout(() => {
      if (!hasSessionEnded() && this.connection.online())
        this.events.publish('wubo_internet', 'online');
    }, backoffMs(this.unanswered++));
  }

  private async signInWithGoogle(
    answerOrThrow: (call: (ok: Ok<LoginSession>, err: Err) => Call) => Promise<LoginSession>,
    loader: boolean,
  ): Promise<LoginSession | undefined> {
    const { kind } = this.phone;
    const account = await this.google.signIn(googleSignInOptions(kind)).catch(() => undefined);
    const code = account?.serverAuthCode;
    if (!code && !navigator.onLine) throw makeErrObj();
    if (!code) return undefined;
    const { idToken: id_token, accessToken: access_token } = account;
    const client = kind === 'ios' ? 'ios' : 'android';
    return answerOrThrow((ok, err) => ({
      ...accountCalls.doGoogleLogin({ code, client, id_token, access_token }, ok, err),
      loader,
    }));
  }

  /** Ends the session that the cloud no longer accepts, and tells the user once. */
  endSession(): Promise<void> {
    if (!this.ending && !this.local.getToken()) return Promise.resolve();
    this.ending ??= this.session
      .end()
      .catch((error: unknown) => console.error('The session did not end cleanly', error))
      .then(() => {
        this.ending = undefined;
        this.events.publish('relogin', false);
        // After the navigation, which closes the dialogs of the page that is left.
        this.say.alert('CloudRequests.signedOut', 'CloudRequests.signedOutText');
      });
    return this.ending;
  }
}
