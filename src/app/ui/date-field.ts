/*
 * Keeps a date as text and lets the user pick another in a modal calendar. The button sets
 * `isOpen`, the modal follows it, and a tap on a day closes the modal and writes `value`, which in
 * turn updates the button's text. Dismissing the modal in another way leaves the value as it was.
 */
import { Component, computed, input, model, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModal } from '@ionic/angular/ion-modal';
import { TranslatePipe } from '@ngx-translate/core';
import { calendarOutline } from 'ionicons/icons';
import { locale } from '../core/language/localized-time';

/** A button that shows a date and opens a calendar. The value is written as 2021-03-14, or empty for none. */
@Component({
  selector: 'ui-date-field',
  imports: [IonButton, IonDatetime, IonIcon, IonModal, TranslatePipe],
  template: `
    <ion-button
      color="light"
      size="default"
      [attr.aria-label]="label() + ' ' + (displayDate() || ('common.select' | translate))"
      (click)="isOpen.set(true)"
    >
      <ion-icon slot="start" aria-hidden="true" [icon]="icon" />
      {{ displayDate() || ('common.select' | translate) }}
    </ion-button>
    <ion-modal
      class="ion-datetime-button-overlay"
      [attr.aria-label]="label()"
      [isOpen]="isOpen()"
      (didDismiss)="isOpen.set(false)"
    >
      <ng-template>
        <ion-datetime
          #calendar
          presentation="date"
          [locale]="locale()"
          [min]="min()"
          [max]="max()"
          [value]="value()"
          (click)="onCalendarClick($event, calendar.value)"
        />
      </ng-template>
    </ion-modal>
  `,
  styles: `
    ion-button {
      min-height: var(--touch);
      margin-inline-end: 0;
    }
  `,
})
export class DateField {
  /** For screen readers. */
  readonly label = input('');
  readonly min = input<string>();
  readonly max = input<string>();
  /** Between day, month and year. */
  readonly separator = input('-');
  readonly value = model('');
  protected readonly icon = calendarOutline;
  protected readonly locale = locale;
  /**
   * The modal's `didDismiss` writes false back here. Otherwise a dismissal by the user would leave
   * it true, and the next tap on the button would change nothing and open nothing.
   */
  protected readonly isOpen = signal(false);
  /**
   * "2021-03-14" is split, reversed and joined to "14-03-2021", or to "14.03.2021" with "." as
   * separator. An empty value stays empty, and the template then shows the "select" text.
   */
  protected readonly displayDate = computed(() =>
    this.value().split('-').reverse().join(this.separator()),
  );

  /** The calendar also changes its value when the user only turns to another month or year. */
  protected onCalendarClick(event: Event, value?: string | string[] | null) {
    // The calendar draws its days in a shadow root, so `event.target` would be the calendar
    // itself. The first entry of the path is the element that was really touched.
    const [touched] = event.composedPath() as Element[];
    // Lets only taps on a day through, not those on the month arrows or the year. The type check
    // also rules out null, undefined and a list of dates.
    if (!touched?.part.contains('calendar-day') || typeof value !== 'string') return;
    this.isOpen.set(false);
    // Cuts off a time if there is one: "2021-03-14T09:30:00" becomes "2021-03-14".
    this.value.set(value.slice(0, 10));
  }
}
