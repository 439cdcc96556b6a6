import { inject } from '@angular/core';
import { Phone } from '../../platform/phone/phone';
import { Vibration } from '../../platform/vibration/vibration';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { AppMeta } from '../model/app-meta';
import { Err, makeErrObj, Ok } from '../model/http-error';
import { LoginSession } from '../model/user';
import { LocalService } from '../storage/local.service';
import { Call, get, post, put } from './calls';
import { CloudConnection } from './cloud-connection';
import { CloudRequests } from './cloud-requests';
import { HttpService } from './http.service';
import { SessionRenewal } from './session-renewal';
import { SessionService } from './session.service';

/** Base of `DataService`. `withOptions` derives objects from it, so that mutable state belongs in other services. */
export class RestClient {
  protected readonly local = inject(LocalService);
  protected readonly events = inject(EventsService);
  protected readonly say = inject(Say);
  protected readonly requests = inject(CloudRequests);
  private readonly connection = inject(CloudConnection);
  private readonly ht = inject(HttpService);
  private readonly renewal = inject(SessionRenewal);
  private readonly session = inject(SessionService);
  private readonly phone = inject(Phone);
  private readonly vibration = inject(Vibration);

  getData<Answer>(
    path: string,
    ok: Ok<Answer>,
    err: Err,
    loader = true,
    silent = false,
    quiet = false,
  ) {
    this.send(get(path, ok, err, { loader, silent, quiet }));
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
    this.send(post(path, body, ok, err, { loader: !noLoader, quiet, silent }));
  }

  putData<Answer>(path: string, body: unknown, ok: Ok<Answer>, err: Err) {
    this.send(put(path, body, ok, err));
  }

  /** Undefined for calls that need no request and have already called `ok`. */
  send(call: Call | undefined) {
    if (!call) return;
    if (call.vibrate) this.vibratePhone();
    this.requests.send(call);
  }

  /**
   * Signs in again with the stored credentials; concurrent callers share the result. `err` gets an aborted
   * failure when the session has ended meanwhile.
   */
  tryRelogin(ok: Ok<LoginSession>, err: Err) {
    const hasSessionEnded = this.session.watchForChange();
    void this.renewal.renew(this.requests.send, true).then(({ session, failure }) => {
      if (hasSessionEnded()) err({ ...makeErrObj(), aborted: true });
      else if (session) ok(session);
      else err(failure);
    });
  }

  ping = () => this.connection.ping();

  getMeta(ok: Ok<AppMeta>, err: Err) {
    this.ht.getMeta().then(ok, err);
  }

  /** Haptic feedback for a tap, on Android and when the user wants it. */
  vibratePhone() {
    if (this.phone.kind === 'android' && this.local.getUserPrefs().vibration)
      this.vibration.vibrate(30);
  }
}
