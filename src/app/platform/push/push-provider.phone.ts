import { Service } from '@angular/core';
import { PushProvider } from './push-provider';

@Service()
export class PhonePushProvider implements PushProvider {
  setExternalUserId(): Promise<void> {
    return Promise.reject(noPlugin());
  }

  removeExternalUserId(): Promise<void> {
    return Promise.reject(noPlugin());
  }
}

const noPlugin = () => new Error('This build has no plugin of the push provider');
