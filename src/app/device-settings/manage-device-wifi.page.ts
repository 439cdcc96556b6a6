/*
 * Lists a device's saved networks from its current configuration. The record id in the page
 * parameters feeds the configuration, and the list is computed from that, so a change in either
 * one updates the rows. The status row gets the same configuration together with the number of
 * rows.
 */
import { Component, computed } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { homeRecords } from '../core/homes/home-records';
import { shownRecord } from '../core/homes/shown-record';
import { pageParams } from '../core/pages/page-params';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { currentConfig } from './current-config';
import { parseDeviceNetworks } from './device-networks';

/**
 * Merges this page's parameters into the shared interface, so that its name and id are
 * type-checked.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Id of the device's record. */
    ManageDeviceWifiPage: { id: string };
  }
}

/** The Wi-Fi networks that a device has saved, and which one it uses. */
@Component({
  selector: 'page-manage-device-wifi',
  imports: [DataStatusRow, IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'ManageDeviceWifiPage.title' | translate" />
    <ion-content>
      <ion-list>
        <ion-list-header>{{ 'ManageDeviceWifiPage.saved' | translate }}</ion-list-header>
        @for (network of networks(); track $index) {
          <ui-row
            [label]="network.ssid"
            [value]="network.current ? ('ManageDeviceWifiPage.current' | translate) : undefined"
          />
        }
        <ui-data-status-row [data]="config" [itemCount]="networks().length" />
      </ion-list>
    </ion-content>
  `,
})
export class ManageDeviceWifiPage {
  private readonly params = pageParams('ManageDeviceWifiPage');
  /**
   * Declared before the configuration, because fields are initialized in order and the next one
   * takes this signal.
   */
  private readonly id = computed(() => this.params()?.id);
  protected readonly config = currentConfig(this.id);
  /**
   * Until a configuration has arrived an empty object is parsed, so the template can read the
   * length without a check.
   */
  protected readonly networks = computed(
    () => parseDeviceNetworks(this.config.value()?.device_config ?? {}).saved,
  );

  constructor() {
    // Requests the device records that the next line refers to by id.
    homeRecords(['devices'], 60_000);
    shownRecord('ManageDeviceWifiPage', 'devices', this.id);
  }
}
