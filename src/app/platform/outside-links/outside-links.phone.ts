/*
 * Opens links through window.open with the target `_system`, outside the application.
 */
import { Service } from '@angular/core';
import { OutsideLinks } from './outside-links';

@Service()
export class PhoneOutsideLinks implements OutsideLinks {
  open(link: string) {
    window.open(link, '_system');
  }
}
