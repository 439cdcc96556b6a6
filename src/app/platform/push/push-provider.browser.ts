import { inject, Service } from '@angular/core';
import { Surroundings } from '../surroundings';
import { PushProvider } from './push-provider';

@Service()
export class BrowserPushProvider implements PushProvider {
  private readonly surroundings = inject(Surroundings);

  async setExternalUserId(user: string) {
    this.surroundings.did('push-user', { user });
  }

  async removeExternalUserId() {
    this.surroundings.did('push-user', { user: null });
  }
}
