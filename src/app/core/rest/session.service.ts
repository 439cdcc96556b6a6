import { inject, Service, signal, untracked } from '@angular/core';
import { PushProvider } from '../../platform/push/push-provider';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { makeErrObj } from '../model/http-error';
import { LoginSession, UserLoginObject } from '../model/user';
import { LocalService } from '../storage/local.service';
import { Secrets } from '../storage/secrets';
import { UnfinishedWork } from '../storage/unfinished-work';
import { delay } from '../delay';
import { HttpService } from './http.service';
import { WriteQueue } from './write-queue';

/** Signing in and out does not wait any longer for the database. */
const databaseTimeoutMs = 4000;

/** Starts and ends the user's session. */
@Service()
export class SessionService {
  private readonly events = inject(EventsService);
  private readonly ht = inject(HttpService);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly push = inject(PushProvider);
  private readonly say = inject(Say);
  private readonly secrets = inject(Secrets);
  private readonly unfinishedWork = inject(UnfinishedWork);
  private readonly writes = inject(WriteQueue);

  /** Counts the sessions that ended here. */
  readonly endedCount = signal(0);
  private startedCount = 0;
  private isFullStorageReported = false;

  /** Returns a function that tells whether the current session has ended, or a user has signed in since. */
  watchForChange(): () => boolean {
    const current = () => `${this.startedCount} ${untracked(this.endedCount)}`;
    const before = current();
    return () => current() !== before;
  }

  /** Resolves when requests use the new token. `login` is stored, to sign in again when the token expires. */
  async start({ token, user }: Partial<LoginSession>, login?: UserLoginObject): Promise<void> {
    // An incomplete response counts as none.
    if (!token || !user?._id) throw makeErrObj();
    const isRenewed = !!this.local.getToken();
    if (!isRenewed) {
      this.startedCount++;
      const hadStartFailed = await this.local.retryStart();
      this.secrets.giveUpUnread();
      if (hadStartFailed) await this.endPrevious();
    }
    const hasSessionEnded = this.watchForChange();
    await this.local.setToken(token).catch((error: unknown) => {
      console.error('The session could not be stored', error);
      this.reportFullStorage();
    });
    // The user has signed out meanwhile.
    if (hasSessionEnded()) throw { ...makeErrObj(), aborted: true };
    // The cloud omits the list for users without homes.
    const isUserStored = this.local.setUser({ ...user, homes: user.homes ?? [] });
    if (!isUserStored && !isRenewed) this.reportFullStorage();
    this.local.setDefaultHome(user.default_home);
    if (login) this.local.setUserLoginObject(login);
    if (!isRenewed) {
      // Another sign-up or password reset may still be waiting for its code.
      this.local.setTemp('');
      await withinTimeout(this.unfinishedWork.restore());
      this.events.publish('signed-in');
    }
    this.push.setExternalUserId(user._id);
  }

  async end(): Promise<void> {
    this.mqtt.disconnect();
    this.writes.clear();
    this.endedCount.update((count) => count + 1);
    const kept = withinTimeout(this.unfinishedWork.keep());
    await this.local.logout();
    await kept;
  }

  /** The previous session could not be read at the start, so its user had to sign in again. */
  private async endPrevious() {
    const { userId: notification_id } = this.local.getOneSignalIds() ?? {};
    if (this.local.getToken())
      this.ht.postMe('users/logout', { notification_id }).catch(() => undefined);
    await this.end();
  }

  private reportFullStorage() {
    if (!this.isFullStorageReported)
      this.say.alert('SessionService.storageFull', 'SessionService.storageFullText');
    this.isFullStorageReported = true;
  }
}

const withinTimeout = (work: Promise<void>) =>
  Promise.race([
    work.catch((error: unknown) => console.error('The unfinished work could not be copied', error)),
    delay(databaseTimeoutMs),
  ]);
