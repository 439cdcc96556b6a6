import { Service } from '@angular/core';
import { Vibration } from './vibration';

/** iOS has no vibration by duration: nothing happens there. */
@Service()
export class PhoneVibration implements Vibration {
  vibrate(durationMs: number) {
    if ('vibrate' in navigator) navigator.vibrate(durationMs);
  }
}
