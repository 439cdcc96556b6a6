import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { Geolocation, GeolocationFailure, Place } from './geolocation';

/**
 * The surroundings tell the `position`: a place, the failure to find one, or "searching" until the
 * next one is told. Without any the user has refused the permission.
 */
type Told = Place | GeolocationFailure | 'searching' | null | undefined;

@Service()
export class BrowserGeolocation implements Geolocation {
  private readonly surroundings = inject(Surroundings);
  private hasAgreed = false;

  /** The surroundings tell whether the user agrees ("prompt") or refuses ("denied") when he is asked, or that nobody knows ("unknown"). */
  private get permission() {
    const told = this.surroundings.get<{ location?: string }>('permissions')?.location;
    return this.hasAgreed && told !== 'denied' ? undefined : told;
  }

  async isAllowed() {
    if (this.permission === 'unknown') throw new Error('The phone cannot tell its place');
    return !this.permission;
  }

  async askToAllow() {
    this.surroundings.did('permission', { of: 'location' });
    this.hasAgreed = this.permission !== 'denied';
    return this.hasAgreed;
  }

  async getCurrentPosition(timeoutMs?: number) {
    let told = this.surroundings.get<Told>('position');
    if (told === 'searching') told = await this.nextPosition(timeoutMs);
    if (!told) throw { code: 1, message: 'User denied Geolocation' };
    if (typeof told === 'object' && 'latitude' in told) return told;
    throw told;
  }

  private nextPosition(timeoutMs?: number): Promise<Told> {
    return new Promise((resolve) => {
      this.surroundings.on('position', resolve);
      if (timeoutMs) setTimeout(resolve, timeoutMs, { code: 3, message: 'Timeout expired' });
    });
  }
}
