/*
 * Renders a bare modal header; whoever opens it must bind a lock, as the input is required.
 */
import { Component, input } from '@angular/core';
import { LockRecord } from '../core/model/lock';
import { ModalHeader } from '../ui/modal-header';

@Component({
  selector: 'page-add-fingerprint',
  imports: [ModalHeader],
  template: `<ui-modal-header />`,
})
export class AddFingerprintPage {
  readonly lock = input.required<LockRecord>();
}
