import { ErrorHandler, inject, Service } from '@angular/core';
import { LoaderService } from '../dialogs/loader.service';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { HttpErrorObject, makeErrObj, Ok } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import { failureText } from '../utils/failure-text';
import { delay } from '../delay';
import { Call } from './calls';
import { CloudConnection } from './cloud-connection';
import { HttpService } from './http.service';
import { sanitize } from './schema';
import { SessionRenewal } from './session-renewal';
import { SessionService } from './session.service';
import { lateExecutionMs, Write } from './write';
import { WriteQueue } from './write-queue';

/** Statuses whose body contains the reason as a text for the user. */
const statusesWithReason = [400, 404, 409, 423, 424, 429, 500];
/** A read without a response for that long is sent a second time. */
const hedgeAfterMs = 8000;
/** How long a page may take to find out that its record is gone. */
const goneCheckMs = 4000;
/** Time for pages to render the data they received. */
const renderTimeMs = 100;

interface Outcome {
  answer?: unknown;
  failure?: HttpErrorObject;
  /** The user has been told of the failure, or has signed out. */
  isReported?: boolean;
}

/** What may end a request while it is under way. */
interface Context {
  /** The session in which it was started. */
  hasSessionEnded: () => boolean;
  write?: Write | undefined;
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
  private readonly renewal = inject(SessionRenewal);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService);
  private readonly writes = inject(WriteQueue);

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
    const hasSessionEnded = this.session.watchForChange();
    const outcome = await this.perform(call, hasSessionEnded);
    if (call.loader) void this.loader.dismiss(call);
    try {
      await this.callBack(call, hasSessionEnded() ? abortedOutcome(outcome) : outcome);
    } catch (error) {
      this.errors.handleError(error);
    }
  }

  private async perform(call: Call, hasSessionEnded: () => boolean): Promise<Outcome> {
    const { isWrite, about, lifetimeMs, quiet } = call;
    // Others are sent in the background, and no user waits for them.
    const isUserWrite = isWrite && (about || lifetimeMs || !quiet);
    const write = call.write ?? (isUserWrite ? new Write(lifetimeMs) : undefined);
    const context = { hasSessionEnded, write };
    const request = () => this.request(call, context);
    const isWaiting = write && write.sentMs === undefined;
    const response = isWaiting
      ? await this.writes.run(about ?? [], write, request)
      : await request();
    if (!response && write?.isConfirmed) return {};
    const outcome = response ?? { failure: makeErrObj() };
    const { failure } = outcome;
    // A newer write counts, or the device has executed it already: nobody waits for the response.
    if (failure && write?.isObsolete && (write.isReplaced || !write.isExpired))
      return abortedOutcome(outcome);
    return failure?.status === 0 && !hasSessionEnded() && !outcome.isReported
      ? this.handleNoResponse(call, outcome, context)
      : outcome;
  }

  private async request(call: Call, context: Context): Promise<Outcome> {
    const token = this.local.getToken();
    const outcome = await this.attempt(call, context);
    return !context.hasSessionEnded() && this.isTokenRefused(call, outcome, token)
      ? this.retryWithNewToken(call, outcome, token, context)
      : outcome;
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
    await delay(0);
    const startedReads = [...this.pendingReads].filter((read) => !earlierReads.has(read));
    await Promise.race([Promise.all([...startedReads, this.homesRefreshed]), delay(goneCheckMs)]);
    await delay(renderTimeMs);
    if (goneCount === this.say.goneCount) explain();
  }

  private async attempt(call: Call, { hasSessionEnded, write }: Context): Promise<Outcome> {
    const { verb, path, body, isWrite, timeoutMs, schema } = call;
    if (hasSessionEnded()) return abortedOutcome();
    if (write?.isObsolete) return { failure: makeErrObj() };
    // Until then the newest record was loaded.
    if (write && !write.isCommand) write.sentMs = performance.now();
    const { ht } = this;
    const send = () =>
      verb === 'get'
        ? ht.getMe(path, timeoutMs, write?.signal)
        : verb === 'put'
          ? ht.putMe(path, body, timeoutMs, write?.signal)
          : ht.postMe(path, body, timeoutMs, write?.signal);
    return (isWrite ? send() : hedged(send, hasSessionEnded)).then(
      (reply) => {
        const answer = schema ? sanitize(schema, reply) : reply;
        return answer === undefined ? { failure: makeErrObj() } : { answer };
      },
      (failure: HttpErrorObject) => {
        if (write && !failure.status) this.onUnanswered(write);
        return { failure };
      },
    );
  }

  /** The cloud may still execute it, also after a newer one: then the screens must show that. */
  private onUnanswered(write: Write) {
    write.isUnanswered = true;
    if (write.isCommand) return;
    void delay(lateExecutionMs).then(() => this.events.publish('data-stale'));
  }

  /** Finds out why there was no response. A read is then repeated; a write may have worked. */
  private async handleNoResponse(call: Call, outcome: Outcome, context: Context): Promise<Outcome> {
    if (call.silent) {
      // No message: the user does not wait for it.
      void this.connection.isReachable();
      return { ...outcome, isReported: true };
    }
    const { onCloudUnreachable } = call;
    if (onCloudUnreachable)
      void this.ht.reachesCloud().then((isReachable) => isReachable || onCloudUnreachable());
    const diagnosis = this.connection.diagnoseTimeout();
    // The caller explains it, and the user has waited long enough.
    if (call.quiet && context.write?.isExpired) return outcome;
    const cause = await diagnosis;
    if (cause !== 'lost') return { ...outcome, isReported: cause === 'announced' };
    if (!call.isWrite) return this.attempt(call, context);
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
    context: Context,
  ): Promise<Outcome> {
    if (this.local.getToken() === token) {
      const { failure } = await this.renewal.renew(this.send);
      if (failure) {
        // A read is not repeated with the refused token.
        const isUnansweredRead = !call.isWrite && !failure.status;
        if (isUnansweredRead && !context.hasSessionEnded()) this.explain(call, failure);
        return { failure, isReported: isUnansweredRead };
      }
    }
    // Another user may have signed in meanwhile.
    if (context.hasSessionEnded() || !this.local.getToken())
      return { ...refusal, isReported: true };
    const outcome = await this.attempt(call, context);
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
