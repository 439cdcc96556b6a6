/*
 * Shows a time in the user's language and changes it with Ionic's clock in a modal. A tap sets the
 * starting position of the wheels and opens the modal. Because the clock has its own buttons,
 * turning the wheels changes nothing yet: only the OK button confirms, which writes `value`, and
 * the shown text is computed from that again. Cancel just closes the modal.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, input, model, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModal } from '@ionic/angular/ion-modal';
import { TranslatePipe } from '@ngx-translate/core';
import { timeOutline } from 'ionicons/icons';
import { toHHmm, parseHHmm } from '../core/utils/time';
import { splitTimeOfDay, formatTimeOfDay, language, locale } from '../core/language/localized-time';
import { ActionButton } from './action-button';

/**
 * The phone's local time, in the same form as `value`.
 */
const now = () => {
  const date = new Date();
  return toHHmm({ hour: date.getHours(), mins: date.getMinutes() });
};

/**
 * Shows a time of day and opens a clock: a button, or with `large` the main row of a card. The
 * value is written as "07:05", or empty for none.
 */
@Component({
  selector: 'ui-time-field',
  imports: [
    ActionButton,
    IonButton,
    IonDatetime,
    IonIcon,
    IonModal,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  template: `
    <ng-template #time>
      @if (timeParts(); as shown) {
        <bdi class="time"
          >{{ shown.before }} <b>{{ shown.digits }}</b> {{ shown.after }}</bdi
        >
      } @else {
        {{ 'common.select' | translate }}
      }
    </ng-template>
    @if (large()) {
      <button type="button" (click)="openClock()">
        <span>{{ label() }}</span>
        <span class="shown"><ng-container [ngTemplateOutlet]="time" /></span>
        <ion-icon aria-hidden="true" [icon]="icon" />
      </button>
    } @else {
      <ion-button
        color="light"
        size="default"
        [attr.aria-label]="label() + ' ' + (timeText() || ('common.select' | translate))"
        (click)="openClock()"
      >
        <ion-icon slot="start" aria-hidden="true" [icon]="icon" />
        <ng-container [ngTemplateOutlet]="time" />
      </ion-button>
    }
    <ion-modal
      class="ion-datetime-button-overlay"
      [attr.aria-label]="label()"
      [isOpen]="isOpen()"
      (didPresent)="labelPickerColumns($event.target)"
      (didDismiss)="isOpen.set(false)"
    >
      <ng-template>
        <ion-datetime
          #clock
          presentation="time"
          hourCycle="h12"
          [locale]="locale()"
          [value]="initialTime()"
          (ionChange)="onTimeChange($event.detail.value)"
        >
          <div slot="buttons" class="button-pair">
            <ui-action-button
              kind="secondary"
              [label]="'common.cancel' | translate"
              (click)="isOpen.set(false)"
            />
            <ui-action-button [label]="'common.okay' | translate" (click)="clock.confirm(true)" />
          </div>
        </ion-datetime>
      </ng-template>
    </ion-modal>
  `,
  styles: `
    :host {
      display: block;
    }
    ion-button {
      min-height: var(--touch);
      margin-inline-end: 0;
    }
    b {
      font-weight: inherit;
    }
    .button-pair {
      min-width: 270px;
      padding: 0 var(--space-2);
      --ion-color-light: var(--surface-pressed);
    }
    button {
      display: grid;
      grid-template-columns: 1fr auto;
      align-items: center;
      width: 100%;
      padding: 14px 0 16px;
      padding-inline-end: var(--space-4);
      background: none;
      font: var(--type-body);
      color: var(--text-quiet);
      text-align: start;

      ion-icon {
        grid-area: 1 / 2 / span 2;
        font-size: 22px;
      }
      .shown {
        font-size: 20px;
      }
      b {
        font: 600 48px/1.15 var(--font);
        color: var(--text);
      }
    }
  `,
})
export class TimeField {
  readonly label = input('');
  readonly large = input(false);
  readonly value = model('');

  protected readonly icon = timeOutline;
  /**
   * Has to be reset in `didDismiss` as well, because the modal can close without the Cancel
   * button, as after a confirmed time. If it stayed true, the next tap would change nothing and
   * the clock would not open.
   */
  protected readonly isOpen = signal(false);
  /** Initial position of the wheels. */
  protected readonly initialTime = signal('');
  protected readonly locale = locale;
  /** "6:15 PM" */
  protected readonly timeText = computed(() => {
    // Runs before the check for an empty value, so `parseHHmm` has to cope with an empty string.
    const { hour, mins } = parseHHmm(this.value());
    // An empty value stays an empty text, so the button's label falls back to 'common.select'.
    return this.value() && formatTimeOfDay(hour, mins);
  });
  /**
   * Separates the digits from the text around them, so that the template can make them larger
   * wherever the language puts the day period.
   */
  protected readonly timeParts = computed(() => {
    const { digits, ...halves } = splitTimeOfDay(this.timeText());
    // Pads to five characters: "6:15" becomes "06:15" and "12:30" stays. Without digits the result
    // is falsy and the template asks to select a time.
    return digits && { digits: digits.padStart(5, '0'), ...halves };
  });

  protected openClock() {
    // Set anew at each opening. An empty field starts at the current time, but `value` stays empty
    // until the user confirms.
    this.initialTime.set(this.value() || now());
    this.isOpen.set(true);
  }

  /** Ionic labels the wheels in English only. */
  protected labelPickerColumns(modal: EventTarget | null) {
    const names = new Intl.DisplayNames([language()], { type: 'dateTimeField' });
    // The wheels are in the clock's shadow root and exist only once the modal is open, which is
    // why this waits for `didPresent`.
    const clock = (modal as Element).querySelector('ion-datetime')?.shadowRoot;
    const columns = clock?.querySelectorAll('ion-picker-column');
    // Matches names to wheels by position, so the units must stand in the order of the wheels;
    // `h12` in the template provides the third. A wheel that is not found is skipped.
    for (const [at, unit] of ['hour', 'minute', 'dayPeriod'].entries())
      columns?.[at]?.setAttribute('aria-label', names.of(unit)!);
  }

  /** The clock returns a date and time. */
  protected onTimeChange(value?: string | string[] | null) {
    // Takes "07:05" from "2030-01-02T07:05:00": the date has no colon, so the first match is the
    // time. Null and arrays leave `value` as it is.
    if (typeof value === 'string') this.value.set(/\d\d:\d\d/.exec(value)![0]);
  }
}
