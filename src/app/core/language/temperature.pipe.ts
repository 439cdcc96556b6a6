import { inject, Pipe, PipeTransform } from '@angular/core';
import { LocalService } from '../storage/local.service';

/**
 * Formats a temperature in the user's unit, with at most one decimal. Other texts stay as they are.
 */
@Pipe({ name: 'temperaturePipe', pure: false })
export class TemperaturePipe implements PipeTransform {
  private readonly local = inject(LocalService);

  /** `_mode` has no effect: strings are always accepted. */
  transform(celsius?: number | string | null, _mode?: number | boolean): number | string {
    const value = celsius ?? '';
    const degrees = Number(value);
    if (value === '' || Number.isNaN(degrees)) return value;
    const { temp } = this.local.getUserPrefs();
    const shown = temp === 'f' ? (degrees * 9) / 5 + 32 : degrees;
    return Number.isInteger(shown) ? shown : shown.toFixed(1);
  }
}
