/*
 * Draws a spinner while an operation runs and an icon once it has ended. The status picks the
 * picture and also becomes the class of the host, which colours the icon; screen readers get the
 * label, since the pictures are hidden from them.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { checkmarkCircle, closeCircle } from 'ionicons/icons';

/**
 * Each value doubles as a CSS class of the host, so a renamed value needs its style rule renamed
 * too.
 */
export type OperationStatus = 'busy' | 'done' | 'failed';

/** Shows whether an operation in a list row is running, done or failed. */
@Component({
  selector: 'ui-status-icon',
  imports: [IonIcon, IonSpinner],
  host: { role: 'img', '[attr.aria-label]': 'label()', '[class]': 'status()' },
  template: `
    @switch (status()) {
      @case ('busy') {
        <ion-spinner aria-hidden="true" />
      }
      @case ('done') {
        <ion-icon aria-hidden="true" [icon]="checkmarkCircle" />
      }
      @case ('failed') {
        <ion-icon aria-hidden="true" [icon]="closeCircle" />
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      width: 28px;
      height: 28px;
      font-size: 24px;
    }
    :host(.done) {
      color: var(--good);
    }
    :host(.failed) {
      color: var(--danger);
    }
  `,
})
export class StatusIcon {
  readonly status = input.required<OperationStatus>();
  readonly label = input('');
  protected readonly checkmarkCircle = checkmarkCircle;
  protected readonly closeCircle = closeCircle;
}
