/*
 * Shows a device's warranty record and works out from the expiry date whether the warranty still
 * runs. The status and the rows are computed from the one required input, so they follow it when
 * it changes. The template skips rows without a value.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { deviceTypeName } from '../core/devices/device-type-name';
import { Say } from '../core/dialogs/say.service';
import { formatTime } from '../core/language/localized-time';
import { WarrantyRecord } from '../core/rest/devices.calls';
import { ModalHeader } from '../ui/modal-header';
import { Row } from '../ui/row';

/**
 * The keys are the values that status() returns and also the CSS classes in the template, so a
 * renamed key has to change in all three places. The styles give 'unknown' no colour of its own.
 */
const statuses = {
  active: 'WarrantyDetailsPage.active',
  inactive: 'WarrantyDetailsPage.inactive',
  unknown: 'WarrantyDetailsPage.unknown',
};

/** A device's warranty status and dates. */
@Component({
  selector: 'page-warranty-details',
  imports: [IonContent, IonList, IonListHeader, ModalHeader, Row, TranslatePipe],
  template: `
    <ui-modal-header [title]="'WarrantyDetailsPage.title' | translate" />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'WarrantyDetailsPage.below' | translate }}</ion-list-header>
        <ui-row [label]="'WarrantyDetailsPage.status' | translate">
          <span slot="end" [class]="status()">{{ statuses[status()] | translate }}</span>
        </ui-row>
        @for (row of rows(); track row.label) {
          @if (row.value) {
            <ui-row [label]="row.label | translate" [value]="row.value" />
          }
        }
        @if (details().warranty?.initial_warranty; as count) {
          <ui-row
            [label]="'WarrantyDetailsPage.initial' | translate"
            [value]="'WarrantyDetailsPage.days' | translate: { count }"
          />
        }
      </ion-list>
    </ion-content>
  `,
  styles: `
    .active {
      color: var(--good);
    }
    .inactive {
      color: var(--danger);
    }
  `,
})
export class WarrantyDetailsPage {
  readonly details = input.required<WarrantyRecord>();
  protected readonly statuses = statuses;
  private readonly say = inject(Say);
  protected readonly status = computed(() => {
    // A date that cannot be parsed gives NaN, which is falsy, so the status becomes 'unknown' and
    // not 'active'.
    const endMs = Date.parse(this.details().warranty?.expiry_date ?? '');
    if (!endMs) return 'unknown';
    // The clock is not a signal: the status is worked out once for each record and does not change
    // while the modal stays open past the expiry time.
    return endMs < Date.now() ? 'inactive' : 'active';
  });
  /**
   * The template tracks rows by label, so each label has to be unique.
   */
  protected readonly rows = computed(() => {
    const { device_name, device_type, device_info, warranty } = this.details();
    return [
      { label: 'WarrantyDetailsPage.name', value: device_name },
      {
        label: 'WarrantyDetailsPage.type',
        value: this.say.translate(
          deviceTypeName(device_info?.device_Type?.alias_name ?? device_type),
        ),
      },
      {
        label: 'WarrantyDetailsPage.start',
        value: formatTime(warranty?.warranty_start_date, 'warrantyDate'),
      },
      {
        label: 'WarrantyDetailsPage.expiry',
        value: formatTime(warranty?.expiry_date, 'warrantyDate'),
      },
    ];
  });
}
