/*
 * Shows a switch state as ON or OFF; the text '0' is truthy, so it is tested apart.
 */
import { Pipe, PipeTransform } from '@angular/core';

@Pipe({ name: 'toggleValue' })
export class ToggleValuePipe implements PipeTransform {
  transform(state?: number | string | boolean | null): 'ON' | 'OFF' {
    return state && state !== '0' ? 'ON' : 'OFF';
  }
}
