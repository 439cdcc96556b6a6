/*
 * Simulates push notifications in a browser: actions are reported to the simulator, while the
 * token, permissions and notifications come from its state and events.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { PushProvider } from './push-provider';

@Service()
export class BrowserPushProvider implements PushProvider {
  private readonly simulator = inject(SimulatorLink);

  start = (appId: string) => {
    this.simulator.report('push-start', { appId });
    return Promise.resolve({ userId: this.simulator.get<string>('pushToken') ?? '' });
  };
  async readPermission() {
    // The first message resolves `ready`, and so does a closed connection, so this does not wait
    // forever without a simulator.
    await this.simulator.ready;
    const permissions = this.simulator.get<Record<string, boolean>>('permissions');
    // Only an explicit false counts as refused; missing permissions or a missing entry count as
    // granted.
    return permissions?.notifications !== false;
  }

  openSettings = () => {
    this.simulator.report('openNotificationSettings');
    return Promise.resolve();
  };

  onOpened = (handler: (opened: object) => void) => this.simulator.on('notification', handler);

  setExternalUserId(user: string) {
    this.simulator.report('push-user', { user });
  }

  removeExternalUserId() {
    this.simulator.report('push-user', { user: null });
  }
}
