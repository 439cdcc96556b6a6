import { ErrorHandler, inject } from '@angular/core';
import { GoogleSignIn } from '../../platform/google-sign-in/google-sign-in';
import { Phone } from '../../platform/phone/phone';
import { Vibration } from '../../platform/vibration/vibration';
import { googleSignInOptions } from '../brand/google-sign-in-options';
import { LoaderService } from '../dialogs/loader.service';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { failureText } from '../utils/failure-text';
import { AppMeta } from '../model/app-meta';
import { Err, HttpErrorObject, makeErrObj, Ok } from '../model/http-error';
import { LoginSession } from '../model/user';
import { LocalService } from '../storage/local.service';
import { accountCalls } from './account.calls';
import { Call, get, post, put } from './calls';
import { CloudConnection } from './cloud-connection';
import { HttpService } from './http.service';
import { SessionService } from './session.service';
import { sanitize } from './schema';

/** Failures whose answer says in words what is wrong. */
const statusesWithReason = [400, 404, 409, 423, 424, 429, 500];
/** Answers to a sign-in that no repetition changes. */
const signInRefused = [400, 401, 403, 404];
/** A token that was renewed since then names all of the user's homes. */
const tokenFreshMs = 30_000;
/** What only asks is asked again after such a silence. */
const hedgeAfterMs = 8000;
/** So long a page may take to see whether what it shows is gone. */
const goneCheckMs = 4000;
/** By then the pages have drawn what they were told. */
const drawnMs = 100;

interface Outcome {
  answer?: unknown;
  failure?: HttpErrorObject;
  /** The user has read about the failure, or is gone. */
  isReported?: boolean;
}

interface Relogin {
  session?: LoginSession;
  failure?: HttpErrorObject;
}

/**
 * The road of every request to the cloud: overlay, internet status, one silent re-login when the
 * token is refused, and the wording of failures. Each request ends in its `ok` or its `err`, once.
 */
export class RestClient {
  protected readonly local = inject(LocalService);
  protected readonly events = inject(EventsService);
  protected readonly say = inject(Say);
  private readonly connection = inject(CloudConnection);
  private readonly errors = inject(ErrorHandler);
  private readonly ht = inject(HttpService);
  private readonly loader = inject(LoaderService);
  private readonly session = inject(SessionService);
  private readonly google = inject(GoogleSignIn);
  private readonly phone = inject(Phone);
  private readonly vibration = inject(Vibration);

  /** Those under way that change nothing. */
  private readonly pendingReads = new Set<Promise<void>>();
  /** Resolves when it is known whether a refusal was about a home that is no longer the user's. */
  private homesRefreshed: Promise<unknown> = Promise.resolve();
  private relogin?: Promise<Relogin> | undefined;
  private renewedMs = -Infinity;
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
  send(call: Call | undefined) {
    if (!call) return;
    if (call.vibrate) this.vibratePhone();
    if (call.overlay) void this.loader.showLoading(call);
    const work = this.finish(call);
    if (call.verb !== 'get') return;
    this.pendingReads.add(work);
    void work.finally(() => this.pendingReads.delete(work));
  }

  /** The answer of a call, for members that go on with it. */
  protected answerOrThrow<Answer>(call: (ok: Ok<Answer>, err: Err) => Call): Promise<Answer> {
    return new Promise((ok, err) => this.send(call(ok, err)));
  }

  /** Signs in again as before; whoever asks meanwhile gets the same result. */
  tryRelogin(ok: Ok<LoginSession>, err: () => void) {
    void this.renewSession(true).then(({ session }) => (session ? ok(session) : err()));
  }

  ping = () => this.connection.ping();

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
    const session = this.session.endedCount();
    const isOver = () => session !== this.session.endedCount();
    let outcome = await this.ask(call);
    if (!isOver() && this.isTokenRefused(call, outcome, token))
      outcome = await this.askAgain(call, outcome, token, isOver);
    if (call.signal?.aborted && outcome.failure)
      outcome = { failure: { ...outcome.failure, aborted: true }, isReported: true };
    else if (!isOver() && outcome.failure?.status === 0)
      outcome = await this.explainSilence(call, outcome);
    if (call.overlay) void this.loader.dismiss(call);
    // What was read for a user who has left would end up in the next one's caches.
    if (isOver() && call.verb === 'get') outcome = { failure: makeErrObj(), ...outcome };
    try {
      await this.answer(call, outcome, isOver());
    } catch (error) {
      this.errors.handleError(error);
    }
  }

  private async answer(call: Call, { answer, failure, isReported }: Outcome, isOver: boolean) {
    if (!failure) {
      this.local.setInternetStatus('online');
      return (call.ok as Ok)(answer);
    }
    const isForbidden = failure.status === 403;
    if (isForbidden) this.homesRefreshed = Promise.all(this.events.publish('forbidden') ?? []);
    if (isReported || isOver) return call.err(failure);
    const explain = () => this.explain(call, failure);
    if (isForbidden || (failure.status === 404 && call.verb !== 'get'))
      return this.explainUnlessGone(() => call.err(failure), explain);
    explain();
    return call.err(failure);
  }

  /**
   * What was sent may be about something deleted, or a home that is no longer the user's. Whoever shows it
   * then reads its list anew, and says so himself when he leaves: that line is enough.
   */
  protected async explainUnlessGone(end: () => void, explain: () => void) {
    const { goneCount } = this.say;
    const earlier = new Set(this.pendingReads);
    end();
    await pause();
    const asked = [...this.pendingReads].filter((one) => !earlier.has(one));
    await Promise.race([Promise.all([...asked, this.homesRefreshed]), pause(goneCheckMs)]);
    await pause(drawnMs);
    if (goneCount === this.say.goneCount) explain();
  }

  private ask(call: Call): Promise<Outcome> {
    const { verb, path, body, isWrite, timeoutMs: timeoutMs, schema, signal } = call;
    const { ht } = this;
    const send = () =>
      verb === 'get'
        ? ht.getMe(path, timeoutMs, signal)
        : verb === 'put'
          ? ht.putMe(path, body, timeoutMs, signal)
          : ht.postMe(path, body, timeoutMs, signal);
    return (isWrite ? send() : hedged(send)).then(
      (reply) => {
        const answer = schema ? sanitize(schema, reply) : reply;
        return answer === undefined ? { failure: makeErrObj() } : { answer };
      },
      (failure: HttpErrorObject) => ({ failure }),
    );
  }

  /** A single answer may have been lost: then a question is repeated, and a change may have been made. */
  private async explainSilence(call: Call, silence: Outcome): Promise<Outcome> {
    if (call.silent) {
      // Whoever asked does not wait for it, and no screen tells of it.
      void this.connection.isReachable();
      return { ...silence, isReported: true };
    }
    const { cloudGone } = call;
    if (cloudGone) void this.ht.reachesCloud().then((isThere) => isThere || cloudGone());
    const cause = await this.connection.diagnoseTimeout();
    if (cause !== 'lost') return { ...silence, isReported: cause === 'announced' };
    if (!call.isWrite) return this.ask(call);
    this.events.publish('wubo_internet', 'online');
    return silence;
  }

  /** A 403 counts too: the token names the user's homes and may be older than the newest of them. */
  private isTokenRefused({ verb, path }: Call, { failure }: Outcome, token: string) {
    const isFresh =
      token === this.local.getToken() && performance.now() - this.renewedMs < tokenFreshMs;
    const refused =
      failure?.status === 401 || (failure?.status === 403 && verb !== 'put' && !isFresh);
    return refused && path !== 'users/logout' && !this.ht.getExceptUrl().has(path);
  }

  private async askAgain(
    call: Call,
    refusal: Outcome,
    token: string,
    isOver: () => boolean,
  ): Promise<Outcome> {
    if (this.local.getToken() === token) {
      const { failure } = await this.renewSession();
      if (failure) return { failure };
    }
    // Another user may have signed in meanwhile, who did not ask for this.
    if (isOver() || !this.local.getToken()) return { ...refusal, isReported: true };
    const outcome = await this.ask(call);
    if (outcome.failure?.status !== 401) return outcome;
    await this.endSession();
    return { ...outcome, isReported: true };
  }

  /** Whoever only waits for a request's answer sees what that request shows. */
  private renewSession(isAwaited = false): Promise<Relogin> {
    this.relogin ??= this.replayLogin(isAwaited).finally(() => (this.relogin = undefined));
    return this.relogin;
  }

  private async replayLogin(isAwaited: boolean): Promise<Relogin> {
    const login = this.local.getUserLoginObject();
    try {
      const session =
        login &&
        (await (login.loginType === 'google'
          ? this.googleLogin(isAwaited)
          : this.answerOrThrow<LoginSession>((ok, err) =>
              accountCalls.postLogin(login, ok, err, !isAwaited),
            )));
      // Whoever signed out meanwhile stays signed out.
      if (this.local.getUserLoginObject() !== login) return {};
      if (session) {
        await this.session.start(session, login);
        this.renewedMs = performance.now();
        return { session };
      }
    } catch (error) {
      const failure = error as HttpErrorObject;
      if (!signInRefused.includes(failure.status)) return { failure };
    }
    await this.endSession();
    return {};
  }

  private async googleLogin(overlay: boolean): Promise<LoginSession | undefined> {
    const { kind } = this.phone;
    const account = await this.google.signIn(googleSignInOptions(kind)).catch(() => undefined);
    const code = account?.serverAuthCode;
    if (!code && !navigator.onLine) throw makeErrObj();
    if (!code) return undefined;
    const { idToken: id_token, accessToken: access_token } = account;
    const client = kind === 'ios' ? 'ios' : 'android';
    return this.answerOrThrow((ok, err) => ({
      ...accountCalls.doGoogleLogin({ code, client, id_token, access_token }, ok, err),
      overlay,
    }));
  }

  /** Whoever first learns that the cloud knows the user no more ends the session, and says so. */
  private endSession(): Promise<void> {
    if (!this.ending && !this.local.getToken()) return Promise.resolve();
    this.ending ??= this.session
      .end()
      .catch((error: unknown) => console.error('The session did not end cleanly', error))
      .then(() => {
        this.ending = undefined;
        this.events.publish('relogin', false);
        // The dialogs of the page that is left have gone.
        this.say.alert('Gateway.signedOut', 'Gateway.signedOutText');
      });
    return this.ending;
  }

  private explain({ verb, overlay, isWrite, quiet }: Call, failure: HttpErrorObject) {
    if (failure.status === 0) {
      const isAwaited = (overlay || isWrite) && (!quiet || verb === 'put');
      const mayHaveWorked = isWrite && this.connection.online();
      if (isAwaited) this.say.toast(mayHaveWorked ? 'Gateway.lostAnswer' : 'Gateway.noAnswer');
      return;
    }
    if (quiet) return;
    const { heading, text } = failureText(failure);
    const { status, error, _body } = failure;
    // The others may say it in a bare text; a whole page is none.
    const isText =
      !statusesWithReason.includes(status) && typeof error === 'string' && !error.startsWith('<');
    this.say.alert(heading, isText ? _body! : text);
  }
}

const pause = (ms = 0) => new Promise((done) => setTimeout(done, ms));

/** Does it a second time when the first attempt hangs; whichever is answered first counts. */
const hedged = <Answer>(attempt: () => Promise<Answer>) =>
  new Promise<Answer>((answered, failed) => {
    const timer = setTimeout(() => void attempt().then(answered, () => undefined), hedgeAfterMs);
    void attempt()
      .then(answered, failed)
      .finally(() => clearTimeout(timer));
  });
