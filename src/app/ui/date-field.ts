import { Component, computed, input, model } from '@angular/core';
import { IonDatetime, IonDatetimeButton, IonIcon, IonModal } from '@ionic/angular';
import { calendarOutline } from 'ionicons/icons';

let made = 0;

/** A pill that shows a day and opens the calendar. Days are written as 2021-03-14. */
@Component({
  selector: 'ui-date-field',
  imports: [IonDatetime, IonDatetimeButton, IonIcon, IonModal],
  template: `
    <ion-datetime-button [datetime]="id">
      <span slot="date-target">
        <ion-icon aria-hidden="true" [icon]="icon" />
        {{ shown() }}
      </span>
    </ion-datetime-button>
    <ion-modal #calendar [keepContentsMounted]="true">
      <ng-template>
        <ion-datetime
          presentation="date"
          [id]="id"
          [min]="min()"
          [max]="max()"
          [value]="value()"
          (ionChange)="choose($event.detail.value); calendar.dismiss()"
        />
      </ng-template>
    </ion-modal>
  `,
  styles: `
    ion-datetime-button::part(native) {
      min-height: var(--touch);
      margin: 0;
      padding: 0 var(--space-4);
      border-radius: var(--radius-round);
      background: var(--surface-key);
      font: var(--type-body);
    }
    span {
      display: flex;
      align-items: center;
      gap: var(--space-2);
    }
    ion-icon {
      font-size: 20px;
      color: var(--text-quiet);
    }
  `,
})
export class DateField {
  readonly min = input<string>();
  readonly max = input<string>();
  readonly value = model('');
  protected readonly icon = calendarOutline;
  protected readonly id = `ui-date-field-${++made}`;
  protected readonly shown = computed(() => this.value().split('-').reverse().join('-'));

  protected choose(value?: string | string[] | null) {
    if (typeof value === 'string') this.value.set(value.slice(0, 10));
  }
}
