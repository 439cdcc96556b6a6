import { Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { TimePipe } from '../core/language/localized-time';
import { Notification } from '../core/model/support';
import { cloudCategories } from '../ui/cloud-categories';
import { buttonsOf } from './notification-buttons';

/** A notification with the buttons for its open actions. */
@Component({
  selector: 'notifications-card',
  imports: [IonButton, IonIcon, IonSpinner, TimePipe, TranslatePipe],
  host: { class: 'news', role: 'listitem' },
  template: `
    @let data = notification().data;
    <header>
      @if (category(); as category) {
        <ion-icon aria-hidden="true" [icon]="category.icon" />
        <span>{{ category.label | translate }}</span>
      } @else {
        <span>{{ data.superType }}</span>
      }
      <time
        ><bdi>{{ notification().display_time | time: (isToday() ? 'time' : 'date') }}</bdi></time
      >
    </header>
    <button type="button" class="text" [class.unseen]="isUnseen()" (click)="opened.emit()">
      <span class="head"
        ><bdi>{{ data.notif_heading }}</bdi>
        @if (isUnseen()) {
          <i role="img" [attr.aria-label]="'NotificationDispPage.unseen' | translate"></i>
        }
      </span>
      <bdi class="message">{{ data.notif_message }}</bdi>
    </button>
    @if (isGone()) {
      <p class="message">{{ 'NotificationDispPage.gone' | translate }}</p>
    } @else if (buttons().length) {
      <div class="button-pair" role="group" [attr.aria-label]="data.notif_heading">
        @for (button of buttons(); track button.label) {
          <ion-button
            expand="block"
            color="light"
            [class]="buttons().length > 1 ? (button.actionID ? 'good' : 'bad') : ''"
            [class.busy]="pendingAction() !== undefined"
            (click)="answered.emit(button.actionID)"
          >
            @if (pendingAction() === button.actionID) {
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
    p {
      margin: var(--space-2) 0 var(--space-1);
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
  readonly isToday = input(false);
  /** The current time in milliseconds. */
  readonly now = input.required<number>();
  readonly isUnseen = input(false);
  /** Whether its subject was deleted, so that it can no longer be answered. */
  readonly isGone = input(false);
  /** The action that is being sent. */
  readonly pendingAction = input<number>();
  readonly opened = output();
  readonly answered = output<number>();

  protected readonly category = computed(
    () => cloudCategories[this.notification().data.superType ?? ''],
  );
  protected readonly buttons = computed(() => buttonsOf(this.notification(), this.now()));
}
