import { inject } from '@angular/core';
import { GoogleSignIn } from '../../platform/google-sign-in/google-sign-in';
import { Phone } from '../../platform/phone/phone';
import { Vibration } from '../../platform/vibration/vibration';
import { googleSignInOptions } from '../brand/google-sign-in';
import { AlertService } from '../dialogs/alert.service';
import { LoaderService } from '../dialogs/loader.service';
import { ToastService } from '../dialogs/toast.service';
import { EventsService } from '../events.service';
import { AppMeta } from '../model/app-meta';
import { Err, HttpErrorObject, makeErrObj, Ok } from '../model/http-error';
import { LoginSession } from '../model/user';
import { LocalService } from '../storage/local.service';
import { accountCalls } from './account.calls';
import { understood } from './answers';
import { Call, get, post, put } from './calls';
import { failureText, HttpStatusTitles } from './failure-text';
import { HttpService } from './http.service';
import { SessionService } from './session.service';

/** Failures whose answer says in words what is wrong. */
const worded = [400, 404, 409, 423, 424, 429, 500];
/** Answers to a sign-in that no repetition changes. */
const credentialsRefused = [400, 401, 403, 404];

interface Outcome {
  answer?: unknown;
  failure?: HttpErrorObject;
  /** The user has read about the failure, or is gone. */
  told?: boolean;
}

interface Relogin {
  session?: LoginSession;
  failure?: HttpErrorObject;
  /** The cloud no longer accepts the credentials, and the user has not read it yet. */
  untold?: boolean;
}

/**
 * The road of every request to the cloud: overlay, internet status, one silent re-login when the
 * token is refused, and the wording of failures. Each request ends in its `ok` or its `err`, once.
 */
export class Gateway {
  protected readonly local = inject(LocalService);
  protected readonly events = inject(EventsService);
  protected readonly alert = inject(AlertService);
  protected readonly toast = inject(ToastService);
  private readonly ht = inject(HttpService);
  private readonly loader = inject(LoaderService);
  private readonly session = inject(SessionService);
  private readonly google = inject(GoogleSignIn);
  private readonly phone = inject(Phone);
  private readonly vibration = inject(Vibration);

  private relogin?: Promise<Relogin> | undefined;
  private ending?: Promise<void> | undefined;

  getData<Answer>(
    path: string,
    ok: Ok<Answer>,
    err: Err,
    loader = true,
    silent = false,
    quiet = false,
  ) {
    this.send(get(path, ok, err, { overlay: loader, silent, quiet }));
  }

  postData<Answer>(
    path: string,
    body: unknown,
    ok: Ok<Answer>,
    err: Err,
    noLoader = false,
    quiet = false,
    silent = false,
  ) {
    this.send(post(path, body, ok, err, { overlay: !noLoader, quiet, silent }));
  }

  putData<Answer>(path: string, body: unknown, ok: Ok<Answer>, err: Err) {
    this.send(put(path, body, ok, err));
  }

  /** Without a call there was nothing to ask, and the caller has its answer. */
  send(asked: Call | undefined) {
    if (!asked) return;
    const call = understood(asked);
    if (call.vibrate) this.vibratePhone();
    if (call.overlay) void this.loader.showLoading(call);
    void this.finish(call);
  }

  /** The answer of a call, for members that go on with it. */
  protected answerOf<Answer>(call: (ok: Ok<Answer>, err: Err) => Call): Promise<Answer> {
    return new Promise((ok, err) => this.send(call(ok, err)));
  }

  /** Signs in again as before; whoever asks meanwhile gets the same result. */
  tryRelogin(ok: Ok<LoginSession>, err: () => void) {
    void this.renewSession().then(({ session }) => (session ? ok(session) : err()));
  }

  ping = () => this.ht.testInternet();

  getMeta(ok: Ok<AppMeta>, err: Err) {
    this.ht.getMeta().then(ok, err);
  }

  /** Acknowledges a tap, on phones that can do it briefly and for users who like it. */
  vibratePhone() {
    if (this.phone.kind === 'android' && this.local.getUserPrefs().vibration)
      this.vibration.vibrate(30);
  }

  private async finish(call: Call) {
    const token = this.local.getToken();
    const session = this.session.ended();
    const isOver = () => session !== this.session.ended();
    let outcome = await this.ask(call);
    if (!isOver() && this.isTokenRefused(call, outcome))
      outcome = await this.askAgain(call, outcome, token, isOver);
    if (call.overlay) void this.loader.dismiss(call);
    // What was read for a user who has left would end up in the next one's caches.
    if (isOver() && call.verb === 'get') outcome = { failure: makeErrObj(), ...outcome };
    const { answer, failure, told = isOver() } = outcome;
    if (!failure) {
      this.local.setInternetStatus('online');
      try {
        return (call.ok as Ok)(answer);
      } catch (error) {
        // An answer that the caller cannot read is none.
        call.err(makeErrObj());
        throw error;
      }
    }
    if (failure.status === 403) this.events.publish('forbidden');
    if (!told) {
      if (failure.status === 0) this.noteSilence(call);
      else if (!call.quiet) this.explain(failure);
    }
    call.err(failure);
  }

  private ask({ verb, path, body }: Call): Promise<Outcome> {
    const { ht } = this;
    const asked =
      verb === 'get'
        ? ht.getMe(path)
        : verb === 'put'
          ? ht.putMe(path, body)
          : ht.postMe(path, body);
    return asked.then(
      (answer) => ({ answer }),
      (failure: HttpErrorObject) => ({ failure }),
    );
  }

  /** A 403 counts too: the token names the user's homes and may be older than the newest of them. */
  private isTokenRefused({ verb, path }: Call, { failure }: Outcome) {
    const refused = failure?.status === 401 || (failure?.status === 403 && verb !== 'put');
    return refused && path !== 'users/logout' && !this.ht.getExceptUrl().has(path);
  }

  private async askAgain(
    call: Call,
    refusal: Outcome,
    token: string,
    isOver: () => boolean,
  ): Promise<Outcome> {
    if (this.local.getToken() === token) {
      const relogin = await this.renewSession();
      if (relogin.failure) return { failure: relogin.failure };
      if (relogin.untold && call.verb === 'get' && !call.quiet) {
        relogin.untold = false;
        void this.alert.showAlert('Oops', 'An unknown error occured, PLease restart the App.');
      }
    }
    // Another user may have signed in meanwhile, who did not ask for this.
    if (isOver() || !this.local.getToken()) return { ...refusal, told: true };
    const outcome = await this.ask(call);
    if (outcome.failure?.status !== 401) return outcome;
    await this.endSession('Sorry, Some error occured, Please Relogin.');
    return { ...outcome, told: true };
  }

  private renewSession(): Promise<Relogin> {
    this.relogin ??= this.replayLogin().finally(() => (this.relogin = undefined));
    return this.relogin;
  }

  private async replayLogin(): Promise<Relogin> {
    const login = this.local.getUserLoginObject();
    try {
      const session =
        login &&
        (await (login.loginType === 'google'
          ? this.googleLogin()
          : this.answerOf<LoginSession>((ok, err) => accountCalls.postLogin(login, ok, err))));
      // Whoever signed out meanwhile stays signed out.
      if (this.local.getUserLoginObject() !== login) return {};
      if (session) {
        await this.session.start(session, login);
        return { session };
      }
    } catch (error) {
      const failure = error as HttpErrorObject;
      if (!credentialsRefused.includes(failure.status)) return { failure };
    }
    await this.endSession();
    return { untold: true };
  }

  private async googleLogin(): Promise<LoginSession | undefined> {
    const { kind } = this.phone;
    const account = await this.google.signIn(googleSignInOptions(kind)).catch(() => undefined);
    const code = account?.serverAuthCode;
    if (!code && !navigator.onLine) throw makeErrObj();
    if (!code) return undefined;
    const { idToken: id_token, accessToken: access_token } = account;
    const client = kind === 'ios' ? 'ios' : 'android';
    return this.answerOf((ok, err) =>
      accountCalls.doGoogleLogin({ code, client, id_token, access_token }, ok, err),
    );
  }

  /** Whoever first learns that the cloud knows the user no more ends the session, and says so. */
  private endSession(notice?: string): Promise<void> {
    if (!this.ending && !this.local.getToken()) return Promise.resolve();
    if (notice && !this.ending) void this.toast.bottomToast_Long(notice);
    this.ending ??= this.session
      .end()
      .catch((error: unknown) => console.error('The session did not end cleanly', error))
      .then(() => {
        this.ending = undefined;
        this.events.publish('relogin', false);
      });
    return this.ending;
  }

  private noteSilence(call: Call) {
    if (call.silent || this.local.getInternetStatus() !== 'online') return;
    this.local.setInternetStatus('offline');
    this.events.publish('wubo_internet', 'offline');
  }

  private explain(failure: HttpErrorObject) {
    const { heading, text } = worded.includes(failure.status)
      ? failureText(failure)
      : {
          heading: HttpStatusTitles[failure.status] ?? 'Sorry!',
          text: failure._body ?? 'Unknown Error Occured',
        };
    void this.alert.showAlert(heading, text);
  }
}
