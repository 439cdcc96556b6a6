/*
 * Renders a bare modal header; its opener must bind both the lock and the gateway flag, as neither
 * has a default.
 */
import { Component, input } from '@angular/core';
import { LockRecord } from '../core/model/lock';
import { ModalHeader } from '../ui/modal-header';

@Component({
  selector: 'page-add-passscode',
  imports: [ModalHeader],
  template: `<ui-modal-header />`,
})
export class AddPassscodePage {
  readonly lock = input.required<LockRecord>();
  readonly byGateway = input.required<boolean>();
}
