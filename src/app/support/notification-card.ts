/*
 * Renders one notification as a list item: a header with icon, category and time, a button that
 * holds the text, and the answers from `buttonsOf` below it. The component keeps no state of its
 * own: icon, time and buttons are computed from the `notification` input. It sends nothing either.
 * A tap on the text emits `choose`, a tap on an answer emits that button's index through `act`,
 * and the progress of the answer comes back in through `acting`.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { instantOf } from '../core/help/time';
import { Notification } from '../core/model/support';
import { buttonsOf, categoryIcons } from './notification-looks';

/** One notification with the answers that it still waits for. */
@Component({
  selector: 'support-notification',
  imports: [DatePipe, IonButton, IonIcon, IonSpinner, TranslatePipe],
  host: { class: 'news', role: 'listitem' },
  template: `
    @let data = notification().data;
    <header>
      @if (icon(); as icon) {
        <ion-icon aria-hidden="true" [icon]="icon" />
      }
      <span>{{ data.superType }}</span>
      <time
        ><bdi>{{ time() | date: (isToday() ? 'shortTime' : 'mediumDate') }}</bdi></time
      >
    </header>
    <button type="button" class="text" [class.unseen]="isNew()" (click)="choose.emit()">
      <span class="head"
        >{{ data.notif_heading }}
        @if (isNew()) {
          <i role="img" [attr.aria-label]="'NotificationDispPage.unseen' | translate"></i>
        }
      </span>
      <span class="message">{{ data.notif_message }}</span>
    </button>
    @if (buttons().length) {
      <div class="button-pair" role="group" [attr.aria-label]="data.notif_heading">
        @for (button of buttons(); track button.label; let at = $index) {
          <ion-button
            expand="block"
            color="light"
            [class]="buttons().length > 1 ? (at ? 'good' : 'bad') : ''"
            [class.busy]="acting() !== undefined"
            (click)="act.emit(at)"
          >
            @if (acting() === at) {
              <ion-spinner name="dots" role="img" [attr.aria-label]="button.label | translate" />
            } @else {
              <ion-icon slot="start" aria-hidden="true" [icon]="button.icon" />
              {{ button.label | translate }}
            }
          </ion-button>
        }
      </div>
    }
  `,
  styles: `
    .text {
      display: block;
      width: 100%;
      min-height: var(--touch);
      padding: var(--space-1) 0 0;
      background: none;
      font: var(--type-body);
      color: inherit;
      text-align: start;
      overflow-wrap: anywhere;
    }
    .head {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-3);
    }
    .unseen .head {
      font-weight: 700;
    }
    i {
      flex: none;
      width: 9px;
      height: 9px;
      border-radius: 50%;
      background: var(--text);
    }
    .message {
      font: var(--type-label);
      font-weight: 400;
      color: var(--text-quiet);
    }
    ion-button {
      --padding-top: 0;
      --padding-bottom: 0;
      min-height: var(--touch);
      margin-bottom: var(--space-1);

      ion-icon {
        font-size: 20px;
        color: var(--text-quiet);
      }
      &.bad ion-icon {
        color: var(--danger);
      }
      &.good ion-icon {
        color: var(--good);
      }
      &.busy {
        pointer-events: none;
      }
    }
  `,
})
export class NotificationCard {
  readonly notification = input.required<Notification>();
  /**
   * Selects the date format: true shows the time of day, false the date. The card does not compare
   * with the clock itself, so without this input even a notification from today shows a date.
   */
  readonly isToday = input(false);
  /**
   * Makes the heading bold and adds the dot, whose translated label tells screen readers the same.
   */
  readonly isNew = input(false);
  /** The answer that is on its way. */
  readonly acting = input<number>();
  readonly choose = output();
  /**
   * The index in `buttons()`: for JOIN_HOME_REQUEST, 0 rejects and 1 accepts. Because 0 is a valid
   * answer, the template compares `acting()` with undefined rather than testing its truth. While
   * an answer is on its way, all buttons of the card are "busy" and ignore taps, and the one at
   * that index shows the spinner.
   */
  readonly act = output<number>();

  /**
   * A category without an entry gives undefined, and the template then leaves the icon out.
   */
  protected readonly icon = computed(() => categoryIcons[this.notification().data.superType ?? '']);
  protected readonly time = computed(() => instantOf(this.notification().display_time));
  /**
   * With two buttons, the first is coloured as "bad" and the second as "good", so the order in the
   * table decides the colours too. A single button gets neither class, and an empty list removes
   * the whole group.
   */
  protected readonly buttons = computed(() => buttonsOf(this.notification()));
}
