import { Service } from '@angular/core';
import { Geolocation as Plugin } from '@capacitor/geolocation';
import { Geolocation, GeolocationFailure } from './geolocation';

/** The last digits of the plugin's error codes; any other means that the phone cannot know its place. */
const refused = ['0003', '0008'];
const tooLate = '0010';

@Service()
export class PhoneGeolocation implements Geolocation {
  isAllowed = async () => (await Plugin.checkPermissions()).location === 'granted';
  askToAllow = async () => (await Plugin.requestPermissions()).location === 'granted';

  async getCurrentPosition(timeoutMs?: number) {
    try {
      const { coords } = await Plugin.getCurrentPosition({
        enableHighAccuracy: false,
        ...(timeoutMs && { timeout: timeoutMs }),
      });
      return coords;
    } catch (error) {
      const { code = '', message } = error as { code?: string; message: string };
      const kind = code.slice(-4);
      const failure: GeolocationFailure = {
        code: refused.includes(kind) ? 1 : kind === tooLate ? 3 : 2,
        message,
      };
      throw failure;
    }
  }
}
