import { Pipe, PipeTransform } from '@angular/core';

/** Pads hours and minutes to two digits. */
@Pipe({ name: 'timeFormatter' })
export class TimeFormatterPipe implements PipeTransform {
  transform<Value extends number | string | null | undefined>(value: Value): Value | string {
    return typeof value === 'number' && value < 10 ? `0${value}` : value;
  }
}
