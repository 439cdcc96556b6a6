import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Geolocation, GeolocationFailure, Coordinates } from './geolocation';

/**
 * The surroundings tell the `position`: a place, the failure to find one, or "searching" until the
 * next one is told. Without any the user has refused the permission.
 */
type SimulatedPosition = Coordinates | GeolocationFailure | 'searching' | null | undefined;

@Service()
export class BrowserGeolocation implements Geolocation {
  private readonly simulator = inject(SimulatorLink);
  private isPermissionGranted = false;

  /** The surroundings tell whether the user agrees ("prompt") or refuses ("denied") when he is asked, or that nobody knows ("unknown"). */
  private get permission() {
    const simulated = this.simulator.get<{ location?: string }>('permissions')?.location;
    return this.isPermissionGranted && simulated !== 'denied' ? undefined : simulated;
  }

  async hasPermission() {
    if (this.permission === 'unknown') throw new Error('The phone cannot tell its place');
    return !this.permission;
  }

  async requestPermission() {
    this.simulator.report('permission', { of: 'location' });
    this.isPermissionGranted = this.permission !== 'denied';
    return this.isPermissionGranted;
  }

  async getCurrentPosition(timeoutMs?: number) {
    let position = this.simulator.get<SimulatedPosition>('position');
    if (position === 'searching') position = await this.nextPosition(timeoutMs);
    if (!position) throw { code: 1, message: 'User denied Geolocation' };
    if (typeof position === 'object' && 'latitude' in position) return position;
    throw position;
  }

  private nextPosition(timeoutMs?: number): Promise<SimulatedPosition> {
    return new Promise((resolve) => {
      this.simulator.on('position', resolve);
      if (timeoutMs) setTimeout(resolve, timeoutMs, { code: 3, message: 'Timeout expired' });
    });
  }
}
