/*
 * Renders a bare modal header and needs a lock from its opener, the input being required.
 */
import { Component, input } from '@angular/core';
import { LockRecord } from '../core/model/lock';
import { ModalHeader } from '../ui/modal-header';

@Component({
  selector: 'page-add-keycard',
  imports: [ModalHeader],
  template: `<ui-modal-header />`,
})
export class AddKeycardPage {
  readonly lock = input.required<LockRecord>();
}
