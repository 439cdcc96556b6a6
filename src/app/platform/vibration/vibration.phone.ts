/*
 * Vibrates the phone through Capacitor's haptics plugin, without waiting for it to finish.
 */
import { Service } from '@angular/core';
import { Haptics } from '@capacitor/haptics';
import { Vibration } from './vibration';

@Service()
export class PhoneVibration implements Vibration {
  vibrate(durationMs: number) {
    void Haptics.vibrate({ duration: durationMs });
  }
}
