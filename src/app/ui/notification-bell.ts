/*
 * Draws a bell button with a badge over its corner, both fed by the parent's `count`. The badge is
 * hidden from screen readers, which hear the number as part of the button's label instead. The
 * class declares no output of its own.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { notificationsOutline } from './startup-icons';

/** The bell in a page's header with the number of unread notifications. */
@Component({
  selector: 'ui-notification-bell',
  imports: [IonIcon],
  template: `
    <button type="button" [attr.aria-label]="label() + (count() ? ', ' + count() : '')">
      <ion-icon aria-hidden="true" [icon]="icon" />
    </button>
    @if (count()) {
      <span aria-hidden="true">{{ count() > 99 ? '99+' : count() }}</span>
    }
  `,
  styles: `
    :host {
      position: relative;
    }
    button {
      display: grid;
      place-items: center;
      width: var(--touch);
      height: var(--touch);
      margin-inline: 2px;
      background: none;
      color: inherit;
      font-size: 26.4px;
    }
    span {
      position: absolute;
      inset-block-start: 0;
      inset-inline-end: 0;
      min-width: 20px;
      padding: 0 5px;
      border-radius: var(--radius-round);
      background: var(--text);
      color: var(--text-on-lit);
      font: 700 12px/20px var(--font);
      text-align: center;
      pointer-events: none;
    }
  `,
})
export class NotificationBell {
  readonly label = input('');
  /**
   * With 0 there is neither a badge nor a number in the label. From 100 on the badge shows "99+",
   * but the label keeps the exact number, as in "News, 120".
   */
  readonly count = input(0);

  protected readonly icon = notificationsOutline;
}
