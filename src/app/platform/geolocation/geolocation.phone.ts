import { Service } from '@angular/core';
import { Geolocation as Plugin } from '@capacitor/geolocation';
import { Geolocation, GeolocationFailure } from './geolocation';

/** The last digits of the plugin's error codes; any other means that the phone cannot know its place. */
const refused = ['0003', '0008'];
const tooLate = '0010';
const patienceMs = 10_000;
/** For the user to answer the phone's question; its own time limit begins after that. */
const questionMs = 15_000;

@Service()
export class PhoneGeolocation implements Geolocation {
  isAllowed = async () => (await Plugin.checkPermissions()).location === 'granted';
  askToAllow = async () => (await Plugin.requestPermissions()).location === 'granted';

  async getCurrentPosition(timeoutMs = patienceMs) {
    try {
      const asked = Plugin.getCurrentPosition({ enableHighAccuracy: false, timeout: timeoutMs });
      return (await answered(asked, timeoutMs + questionMs)).coords;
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

/** An iPhone says nothing at all as long as nobody has allowed or refused. */
function answered<Answer>(asked: Promise<Answer>, ms: number): Promise<Answer> {
  const silence = Promise.withResolvers<never>();
  const late = { code: tooLate, message: 'The phone did not find its place in time' };
  const timer = setTimeout(() => silence.reject(late), ms);
  return Promise.race([asked, silence.promise]).finally(() => clearTimeout(timer));
}
