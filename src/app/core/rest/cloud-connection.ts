import { DestroyRef, inject, Service } from '@angular/core';
import { AppLifecycle } from '../../platform/app-lifecycle/app-lifecycle';
import { Network } from '../../platform/network/network';
import { delay } from '../delay';
import { EventsService } from '../events.service';
import { InternetStatus, LocalService } from '../storage/local.service';
import { HttpService } from './http.service';
import { backoffMs } from './backoff';

/** Time limit of a ping that a caller waits for. */
const pingTimeoutMs = 4000;
/** An outage so soon after the last one counts as the same. */
const sameOutageMs = 10_000;

/**
 * Decides whether the cloud is reachable. While it is not, it is pinged at growing intervals, and at once when
 * the network changes or the user does something.
 */
@Service()
export class CloudConnection {
  /** A phone that changes its network is offline for a moment. */
  recheckAfterMs = 1000;

  private readonly events = inject(EventsService);
  private readonly ht = inject(HttpService);
  private readonly lifecycle = inject(AppLifecycle);
  private readonly local = inject(LocalService);
  private readonly network = inject(Network);

  /** Whether the cloud counts as reachable; templates read it directly. */
  readonly online = () => this.local.getInternetStatus() !== 'offline';

  private failedPings = 0;
  private lastPingMs = 0;
  private nextPing?: ReturnType<typeof setTimeout> | undefined;
  private currentCheck?: Promise<boolean> | undefined;
  private suspensions = 0;
  /** The offline screen was shown for this outage. */
  private isOutageAnnounced = false;
  /** The user chose to continue offline. */
  private isAcceptedByUser = false;
  private reconnectedAtMs = 0;

  constructor() {
    this.events.subscribe('wubo_internet', (status) => {
      if (status === 'online') this.updateStatus(status);
      if (status === 'go_offline') this.isAcceptedByUser = true;
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(this.nextPing));
  }

  /** The cloud counts as reachable until the first ping fails. */
  start() {
    this.local.setInternetStatus('online');
    void this.ping();
    this.lifecycle.onResume(this.pingSoon);
    this.network.onChange(() => void this.isReachable());
    this.events.subscribe('broker-connected', this.pingSoon);
    for (const event of ['click', 'ionViewWillEnter'])
      document.addEventListener(event, this.pingSoon, { capture: true });
  }

  async ping(timeoutMs?: number): Promise<InternetStatus> {
    this.lastPingMs = Date.now();
    const status = await this.ht.testInternet(timeoutMs);
    this.updateStatus(status);
    return status;
  }

  /**
   * Why a request got no response: `lost` if the cloud is reachable, `away` if it is not, and `announced` if the
   * offline screen has told the user so.
   */
  async diagnoseTimeout(): Promise<'lost' | 'away' | 'announced'> {
    const wasOnline = this.online();
    if (await this.isReachable()) return 'lost';
    if (wasOnline && !this.isOutageAnnounced) this.announceOutage();
    return this.isOutageAnnounced && !this.isAcceptedByUser ? 'announced' : 'away';
  }

  /** Suppresses the offline screen until the returned function is called. */
  suspendOfflineScreen() {
    this.suspensions++;
    return () => this.suspensions--;
  }

  /** Pings, and once more after a failure, since a single one may be lost. */
  isReachable(): Promise<boolean> {
    if (this.online())
      return (this.currentCheck ??= this.pingTwice().finally(
        () => (this.currentCheck = undefined),
      ));
    this.pingSoon();
    return Promise.resolve(false);
  }

  private async pingTwice() {
    if (await this.ht.reachesCloud(pingTimeoutMs)) return true;
    await delay(this.recheckAfterMs);
    return (await this.ping(pingTimeoutMs)) === 'online';
  }

  /** Not at a start without the cloud: then the cached data is shown. */
  private announceOutage() {
    const isSameOutage = this.isAcceptedByUser && Date.now() - this.reconnectedAtMs < sameOutageMs;
    if (!this.ht.responseCount || this.suspensions || isSameOutage) return;
    this.isOutageAnnounced = true;
    this.isAcceptedByUser = false;
    this.events.publish('wubo_internet', 'offline');
  }

  private updateStatus(status: InternetStatus) {
    if (status === 'offline') {
      this.nextPing ??= setTimeout(this.pingRepeatedly, backoffMs(0));
      return;
    }
    if (!this.online()) this.reconnectedAtMs = Date.now();
    this.isOutageAnnounced = false;
    this.failedPings = 0;
    clearTimeout(this.nextPing);
    this.nextPing = undefined;
  }

  /** Does not wait for the current ping, which may hang. */
  private readonly pingRepeatedly = () => {
    this.nextPing = setTimeout(this.pingRepeatedly, backoffMs(++this.failedPings));
    void this.ping();
  };

  private readonly pingSoon = () => {
    if (this.online()) return;
    clearTimeout(this.nextPing);
    this.failedPings = 0;
    this.nextPing = setTimeout(this.pingRepeatedly, this.lastPingMs + backoffMs(0) - Date.now());
  };
}

/** Suppresses the offline screen while the calling page exists, for example when it joins a device's own Wi-Fi. */
export function suspendOfflineScreen() {
  inject(DestroyRef).onDestroy(inject(CloudConnection).suspendOfflineScreen());
}
