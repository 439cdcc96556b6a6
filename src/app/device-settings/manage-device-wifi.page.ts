import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { DeviceInfo } from '../core/model/device';
import { NavService } from '../core/pages/nav.service';
import { onEntry } from '../core/pages/on-entry';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { SavedNetwork } from './device-networks';

declare module '../core/pages/page-records' {
  interface PageRecords {
    ManageDeviceWifiPage:
      | { _networks: SavedNetwork[]; device_info: Partial<DeviceInfo> & { max_networks: number } }
      | undefined;
  }
}

/** The Wi-Fi networks that a device keeps, and which of them it is on. */
@Component({
  selector: 'page-manage-device-wifi',
  imports: [IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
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
      </ion-list>
    </ion-content>
  `,
})
export class ManageDeviceWifiPage {
  private readonly navCtrl = inject(NavService);
  protected readonly networks = signal<SavedNetwork[]>([]);

  constructor() {
    onEntry(() => {
      const visit = this.navCtrl.take('ManageDeviceWifiPage');
      if (visit) this.networks.set(visit._networks);
    });
  }
}
