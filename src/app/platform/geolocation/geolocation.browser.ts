import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Geolocation, GeolocationFailure, Coordinates } from './geolocation';

/**
 * The simulator's `position`: coordinates, an error, or "searching" until it changes. Without a
 * position, permission is denied.
 */
type SimulatedPosition = Coordinates | GeolocationFailure | 'searching' | null | undefined;

@Service()
export class BrowserGeolocation implements Geolocation {
  private readonly simulator = inject(SimulatorLink);
  private isPermissionGranted = false;

  /**
   * The simulated reply of the user: "prompt" grants the permission, "denied" refuses it; "unknown"
   * makes the check fail.
   */
  private get permission() {
    const simulated = this.simulator.get<{ location?: string }>('permissions')?.location;
    return this.isPermissionGranted && simulated !== 'denied' ? undefined : simulated;
  }

  async hasPermission() {
    if (this.permission === 'unknown') throw new Error('The permission cannot be determined');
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
