import { Service } from '@angular/core';
import { Geolocation as Plugin } from '@capacitor/geolocation';
import { Geolocation, GeolocationFailure } from './geolocation';

/** Last digits of the plugin's error codes. All others mean that the position is unavailable. */
const permissionDeniedCodes = ['0003', '0008'];
const timeoutCode = '0010';
const defaultTimeoutMs = 10_000;
/** Additional time for the user to answer the permission prompt. */
const permissionPromptMs = 15_000;

@Service()
export class PhoneGeolocation implements Geolocation {
  hasPermission = async () => (await Plugin.checkPermissions()).location === 'granted';
  requestPermission = async () => (await Plugin.requestPermissions()).location === 'granted';

  async getCurrentPosition(timeoutMs = defaultTimeoutMs) {
    try {
      const position = Plugin.getCurrentPosition({ enableHighAccuracy: false, timeout: timeoutMs });
      return (await withTimeout(position, timeoutMs + permissionPromptMs)).coords;
    } catch (error) {
      const { code = '', message } = error as { code?: string; message: string };
      const kind = code.slice(-4);
      const failure: GeolocationFailure = {
        code: permissionDeniedCodes.includes(kind) ? 1 : kind === timeoutCode ? 3 : 2,
        message,
      };
      throw failure;
    }
  }
}

/** iOS does not report a timeout while the permission prompt is open. */
function withTimeout<Answer>(position: Promise<Answer>, timeoutMs: number): Promise<Answer> {
  const timeout = Promise.withResolvers<never>();
  const error = { code: timeoutCode, message: 'The phone did not find its position in time' };
  const timer = setTimeout(() => timeout.reject(error), timeoutMs);
  return Promise.race([position, timeout.promise]).finally(() => clearTimeout(timer));
}
