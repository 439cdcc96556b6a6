import { inject, Service, signal, untracked } from '@angular/core';
import { PushProvider } from '../../platform/push/push-provider';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { EventsService } from '../events.service';
import { makeErrObj } from '../model/http-error';
import { LoginSession, UserLoginObject } from '../model/user';
import { LocalService } from '../storage/local.service';
import { WriteQueue } from './write-queue';

/** Starts and ends the user's session. */
@Service()
export class SessionService {
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly push = inject(PushProvider);
  private readonly writes = inject(WriteQueue);

  /** Counts the sessions that ended here. */
  readonly endedCount = signal(0);
  private startedCount = 0;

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
    if (!isRenewed) this.startedCount++;
    await this.local.setToken(token);
    // The cloud omits the list for users without homes.
    this.local.setUser({ ...user, homes: user.homes ?? [] });
    this.local.setDefaultHome(user.default_home);
    if (login) this.local.setUserLoginObject(login);
    if (!isRenewed) {
      // Another sign-up or password reset may still be waiting for its code.
      this.local.setTemp('');
      this.events.publish('signed-in');
    }
    this.push.setExternalUserId(user._id);
  }

  async end(): Promise<void> {
    this.mqtt.disconnect();
    this.writes.clear();
    this.endedCount.update((count) => count + 1);
    await this.local.logout();
  }
}
