import { ErrorHandler, inject, Service } from '@angular/core';
import { LoaderService } from '../dialogs/loader.service';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { HttpErrorObject, makeErrObj, Ok } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import { failureText } from '../utils/failure-text';
import { Call } from './calls';
import { CloudConnection } from './cloud-connection';
import { HttpService } from './http.service';
import { FinalResult, sendAndListen } from './late-reply';
import { sanitize } from './schema';
import { SessionRenewal } from './session-renewal';
import { SessionService } from './session.service';
import { PendingWrite, Tap, tapNow, WriteOrder } from './write-order';

/** Statuses whose body contains the reason as a text for the user. */
const statusesWithReason = [400, 404, 409, 423, 424, 429, 500];
/** A read without a response for that long is sent a second time. */
const hedgeAfterMs = 8000;
/** How long a page may take to find out that its record is gone. */
const goneCheckMs = 4000;
/** Time for pages to render the data they received. */
const renderTimeMs = 100;

/** How long after the tap a write without a lifetime may be repeated. */
const defaultRepeatMs = 40_000;

interface Outcome {
  answer?: unknown;
  failure?: HttpErrorObject;
  /** The user has been told of the failure, or has signed out. */
  isReported?: boolean;
  /** Only for commands to devices: the cloud's response, which may come after the time limit. */
  result?: FinalResult | undefined;
}

/** What has changed since a request was started. */
interface Progress {
  /** The session in which it was started. */
  hasSessionEnded: () => boolean;
  isExpired: () => boolean;
  /** Its response is no longer needed. */
  isObsolete: () => boolean;
  superseded: Promise<Outcome>;
  write?: PendingWrite;
}

const abortedOutcome = ({ failure = makeErrObj() }: Outcome = {}): Outcome => ({
  failure: { ...failure, aborted: true },
  isReported: true,
});

/**
 * Runs all requests to the cloud: loading overlay, connection status, one silent sign-in when the token is
 * refused, and error messages. Each request ends in its `ok` or its `err`, once.
 */
@Service()
export class CloudRequests {
  private readonly connection = inject(CloudConnection);
  private readonly errors = inject(ErrorHandler);
  private readonly events = inject(EventsService);
  private readonly ht = inject(HttpService);
  private readonly loader = inject(LoaderService);
  private readonly local = inject(LocalService);
  private readonly writeOrder = inject(WriteOrder);
  private readonly renewal = inject(SessionRenewal);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService);

  private readonly pendingReads = new Set<Promise<void>>();
  /** Resolves when the user's homes were reloaded after a 403, which may mean that they have left one. */
  private homesRefreshed: Promise<unknown> = Promise.resolve();

  readonly send = (call: Call) => {
    if (call.loader) void this.loader.showLoading(call);
    const completion = this.run(call);
    if (call.verb !== 'get') return;
    this.pendingReads.add(completion);
    void completion.finally(() => this.pendingReads.delete(completion));
  };

  private async run(call: Call) {
    const progress = this.trackProgress(call);
    const outcome = await (progress
      ? Promise.race([this.perform(call, progress), progress.superseded])
      : abortedOutcome());
    if (call.loader) void this.loader.dismiss(call);
    try {
      await this.callBack(call, progress?.hasSessionEnded() ? abortedOutcome(outcome) : outcome);
    } catch (error) {
      this.errors.handleError(error);
    }
  }

  /** Undefined when a write that was tapped later has already been sent. */
  private trackProgress(call: Call): Progress | undefined {
    const hasSessionEnded = this.session.watchForChange();
    const tap = call.tap ?? tapNow();
    const isExpired = () => Date.now() - tap.atMs > (call.lifetimeMs ?? Infinity);
    const never = new Promise<never>(() => undefined);
    if (!call.about?.length)
      return { hasSessionEnded, isExpired, isObsolete: hasSessionEnded, superseded: never };
    const repeat = () => void this.repeat(call, tap, hasSessionEnded);
    const write = new PendingWrite(call.about, tap, repeat);
    if (!this.writeOrder.register(write)) return undefined;
    return {
      hasSessionEnded,
      isExpired,
      isObsolete: () => write.isSuperseded || hasSessionEnded(),
      superseded: write.superseded.then(() => abortedOutcome()),
      write,
    };
  }

  private async perform(call: Call, progress: Progress): Promise<Outcome> {
    const token = this.local.getToken();
    let outcome = await this.attempt(call, progress);
    if (!progress.isObsolete() && this.isTokenRefused(call, outcome, token))
      outcome = await this.retryWithNewToken(call, outcome, token, progress);
    const { write } = progress;
    const settle = (failure?: HttpErrorObject) => {
      // 424: some devices of a group may have executed it.
      if (write) this.writeOrder.settle(write, !failure || failure.status === 424);
      if (!failure && outcome.failure && !progress.hasSessionEnded()) call.acceptedLate?.();
    };
    if (outcome.result) void outcome.result.then(settle);
    else settle(outcome.failure);
    if (call.signal?.aborted && outcome.failure) return abortedOutcome(outcome);
    return outcome.failure?.status === 0 && !progress.isObsolete()
      ? this.handleNoResponse(call, outcome, progress)
      : outcome;
  }

  /** Restores the latest state after the cloud accepted an older write last. */
  private async repeat(call: Call, tap: Tap, hasSessionEnded: () => boolean) {
    const isExpired = () => Date.now() - tap.atMs > (call.lifetimeMs ?? defaultRepeatMs);
    if (isExpired() || hasSessionEnded() || call.mayRepeat?.() === false) return;
    const { failure } = await this.attempt(call, { isExpired, isObsolete: hasSessionEnded });
    if (failure && !hasSessionEnded()) this.explain(call, failure);
  }

  private async callBack(call: Call, { answer, failure, isReported }: Outcome) {
    if (!failure) {
      this.local.setInternetStatus('online');
      return (call.ok as Ok)(answer);
    }
    const isForbidden = failure.status === 403;
    if (isForbidden) this.homesRefreshed = Promise.all(this.events.publish('forbidden') ?? []);
    if (isReported) return call.err(failure);
    const explain = () => this.explain(call, failure);
    if (isForbidden || (failure.status === 404 && call.verb !== 'get'))
      return this.explainUnlessGone(() => call.err(failure), explain);
    explain();
    return call.err(failure);
  }

  /**
   * Explains a 403 or 404 unless the page does: it reloads its list and, if its record is gone, closes with a
   * message of its own.
   */
  async explainUnlessGone(callErr: () => void, explain: () => void) {
    const { goneCount } = this.say;
    const earlierReads = new Set(this.pendingReads);
    callErr();
    await delay();
    const startedReads = [...this.pendingReads].filter((read) => !earlierReads.has(read));
    await Promise.race([Promise.all([...startedReads, this.homesRefreshed]), delay(goneCheckMs)]);
    await delay(renderTimeMs);
    if (goneCount === this.say.goneCount) explain();
  }

  private async attempt(
    call: Call,
    { isExpired, isObsolete }: Pick<Progress, 'isExpired' | 'isObsolete'>,
  ): Promise<Outcome> {
    const { verb, path, body, isWrite, timeoutMs, schema, signal } = call;
    if (isObsolete() || signal?.aborted) return abortedOutcome();
    if (isExpired()) return { failure: makeErrObj() };
    const { ht } = this;
    if (isWrite && call.lifetimeMs && (call.about || call.acceptedLate)) {
      const send = (abortSignal: AbortSignal) => ht.postMe(path, body, undefined, abortSignal);
      const { reply, result } = sendAndListen(send, timeoutMs ?? call.lifetimeMs, signal);
      return reply.then(
        (answer) => ({ answer, result }),
        (failure: HttpErrorObject) => ({ failure, result }),
      );
    }
    const send = () =>
      verb === 'get'
        ? ht.getMe(path, timeoutMs, signal)
        : verb === 'put'
          ? ht.putMe(path, body, timeoutMs, signal)
          : ht.postMe(path, body, timeoutMs, signal);
    return (isWrite ? send() : hedged(send, isObsolete)).then(
      (reply) => {
        const answer = schema ? sanitize(schema, reply) : reply;
        return answer === undefined ? { failure: makeErrObj() } : { answer };
      },
      (failure: HttpErrorObject) => ({ failure }),
    );
  }

  /** Finds out why there was no response. A read is then repeated; a write may have worked. */
  private async handleNoResponse(
    call: Call,
    outcome: Outcome,
    progress: Progress,
  ): Promise<Outcome> {
    if (call.silent) {
      // No message: the user does not wait for it.
      void this.connection.isReachable();
      return { ...outcome, isReported: true };
    }
    const { onCloudUnreachable } = call;
    if (onCloudUnreachable)
      void this.ht.reachesCloud().then((isReachable) => isReachable || onCloudUnreachable());
    const cause = await this.connection.diagnoseTimeout();
    if (cause !== 'lost') return { ...outcome, isReported: cause === 'announced' };
    if (!call.isWrite) return this.attempt(call, progress);
    this.events.publish('wubo_internet', 'online');
    return outcome;
  }

  /** Also for a 403, because the token may be older than the user's newest home. */
  private isTokenRefused({ verb, path }: Call, { failure }: Outcome, token: string) {
    const isFresh = token === this.local.getToken() && this.renewal.isTokenFresh();
    const isRefused =
      failure?.status === 401 || (failure?.status === 403 && verb !== 'put' && !isFresh);
    return isRefused && path !== 'users/logout' && !this.ht.getExceptUrl().has(path);
  }

  private async retryWithNewToken(
    call: Call,
    refusal: Outcome,
    token: string,
    progress: Progress,
  ): Promise<Outcome> {
    if (this.local.getToken() === token) {
      const { failure } = await this.renewal.renew(this.send);
      if (failure) return { failure };
    }
    // Another user may have signed in meanwhile.
    if (progress.hasSessionEnded() || !this.local.getToken())
      return { ...refusal, isReported: true };
    const outcome = await this.attempt(call, progress);
    if (outcome.failure?.status !== 401) return outcome;
    await this.renewal.endSession();
    return { ...outcome, isReported: true };
  }

  private explain({ verb, loader, isWrite, quiet }: Call, failure: HttpErrorObject) {
    if (failure.status === 0) {
      const isAwaited = (loader || isWrite) && (!quiet || verb === 'put');
      const mayHaveWorked = isWrite && this.connection.online();
      if (isAwaited)
        this.say.toast(mayHaveWorked ? 'CloudRequests.lostAnswer' : 'CloudRequests.noAnswer');
      return;
    }
    if (quiet) return;
    const { heading, text } = failureText(failure);
    const { status, error, _body } = failure;
    // Others may send the reason as plain text, but not as an HTML page.
    const isText =
      !statusesWithReason.includes(status) && typeof error === 'string' && !error.startsWith('<');
    this.say.alert(heading, isText ? _body! : text);
  }
}

const delay = (ms = 0) => new Promise((resolve) => setTimeout(resolve, ms));

/** Starts a second attempt when the first hangs, unless it is obsolete; the first response wins. */
const hedged = <Answer>(attempt: () => Promise<Answer>, isObsolete: () => boolean) =>
  new Promise<Answer>((resolve, reject) => {
    const timer = setTimeout(() => {
      if (!isObsolete()) void attempt().then(resolve, () => undefined);
    }, hedgeAfterMs);
    void attempt()
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
