import { inject, Pipe, PipeTransform } from '@angular/core';
import { LocalService } from '../storage/local.service';

/** Shows a temperature in the user's unit, with at most one decimal; what is no number stays as it is. */
@Pipe({ name: 'temperaturePipe', pure: false })
export class TemperaturePipe implements PipeTransform {
  private readonly local = inject(LocalService);

  /** Mode 1 stands for values that may come as a text; all are taken as if they did. */
  transform(celsius?: number | string | null, _mode?: number | boolean): number | string {
    const value = celsius ?? '';
    const degrees = Number(value);
    if (value === '' || Number.isNaN(degrees)) return value;
    const { temp } = this.local.getUserPrefs();
    const shown = temp === 'f' ? (degrees * 9) / 5 + 32 : degrees;
    return Number.isInteger(shown) ? shown : shown.toFixed(1);
  }
}
