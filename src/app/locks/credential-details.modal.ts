/*
 * Renders a bare modal header; its opener must bind the lock, the kind and the credential, since
 * none of them has a default.
 */
import { Component, input } from '@angular/core';
import { LockRecord } from '../core/model/lock';
import { ModalHeader } from '../ui/modal-header';

@Component({
  selector: 'app-fingerprint-details',
  imports: [ModalHeader],
  template: `<ui-modal-header />`,
})
export class FingerprintDetailsPage {
  readonly lock = input.required<LockRecord>();
  readonly kind = input.required<string>();
  readonly credential = input.required<object>();
}
