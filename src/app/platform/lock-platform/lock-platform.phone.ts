import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { LockPlatform } from './lock-platform';

@Service()
export class PhoneLockPlatform implements LockPlatform {
  createChannel = noPlugin('the lock platform');
}
