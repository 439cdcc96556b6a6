import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { LockPlatform } from './lock-platform';

const missing = noPlugin('the lock platform');

@Service()
export class PhoneLockPlatform implements LockPlatform {
  createChannel = missing;
  resetLock = missing;
}
