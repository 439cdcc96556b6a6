import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { PushProvider } from './push-provider';

@Service()
export class BrowserPushProvider implements PushProvider {
  private readonly surroundings = inject(SimulatorLink);

  start = (appId: string) => {
    this.surroundings.report('push-start', { appId });
    return Promise.resolve({ userId: this.surroundings.get<string>('pushToken') ?? '' });
  };
  onOpened = (handler: (opened: object) => void) => this.surroundings.on('notification', handler);

  async setExternalUserId(user: string) {
    this.surroundings.report('push-user', { user });
  }

  async removeExternalUserId() {
    this.surroundings.report('push-user', { user: null });
  }
}
