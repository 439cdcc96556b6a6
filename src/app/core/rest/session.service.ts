import { inject, Service, signal, untracked } from '@angular/core';
import { PushProvider } from '../../platform/push/push-provider';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { EventsService } from '../events.service';
import { makeErrObj } from '../model/http-error';
import { LoginSession, UserLoginObject } from '../model/user';
import { LocalService } from '../storage/local.service';

/** The one place where a user's session begins and the one where it ends. */
@Service()
export class SessionService {
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly push = inject(PushProvider);

  /** Counts the sessions that ended here. */
  readonly endedCount = signal(0);
  private startedCount = 0;

  /** Answers whether the session of now has ended, or somebody has signed in since. */
  watchForChange(): () => boolean {
    const current = () => `${this.startedCount} ${untracked(this.endedCount)}`;
    const before = current();
    return () => current() !== before;
  }

  /** Resolves when requests carry the new token. What was sent to sign in is replayed when it runs out. */
  async start({ token, user }: Partial<LoginSession>, login?: UserLoginObject): Promise<void> {
    // Half an answer is none.
    if (!token || !user?._id) throw makeErrObj();
    const isRenewed = !!this.local.getToken();
    if (!isRenewed) this.startedCount++;
    await this.local.setToken(token);
    // The cloud leaves out the homes of a user who has none.
    this.local.setUser({ ...user, homes: user.homes ?? [] });
    this.local.setDefaultHome(user.default_home);
    if (login) this.local.setUserLoginObject(login);
    if (!isRenewed) this.events.publish('signed-in');
    this.push.setExternalUserId(user._id);
  }

  async end(): Promise<void> {
    this.mqtt.disconnect();
    this.endedCount.update((times) => times + 1);
    await this.local.logout();
  }
}
