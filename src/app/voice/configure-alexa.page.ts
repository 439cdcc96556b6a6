import { Component, computed, inject, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { LocalCommService } from '../core/transport/local-comm.service';
import { DeviceAddresses } from '../core/devices/device-addresses';
import { devicesOfHome, ListedDevice } from '../core/devices/listed-device';
import { toggleInSet } from '../core/utils/values';
import { homeRecords } from '../core/homes/home-records';
import { undefinedOnTimeout } from '../core/pages/undefined-on-timeout';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { scrollRows, ListEnd } from '../ui/scroll-rows';
import { PageFooter } from '../ui/page-footer';
import { OperationStatus, StatusIcon } from '../ui/setup/status-icon';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { alexaNamesConfig } from './alexa-names';

const outcomeTexts = {
  busy: 'ConfigureAlexaPage.busy',
  done: 'ConfigureAlexaPage.done',
  failed: 'ConfigureAlexaPage.failed',
};

/** Gives the switches of chosen devices the names by which Alexa knows them, and stores these in the devices. */
@Component({
  selector: 'page-configure-alexa',
  imports: [
    ActionButton,
    PageFooter,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    ListEnd,
    StatusIcon,
    PageHeader,
    DataStatusRow,
    TranslatePipe,
  ],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'ConfigureAlexaPage.title' | translate" />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'ConfigureAlexaPage.select' | translate }}</ion-list-header>
        @for (device of drawn.rows(); track device.id) {
          @let isTicked = selectedIds().has(device.id);
          <ion-item>
            <ion-checkbox
              justify="start"
              labelPlacement="end"
              [checked]="isTicked"
              [disabled]="isBusy()"
              (ionChange)="select(device, $event.detail.checked)"
              >{{
                'ConfigureAlexaPage.device'
                  | translate: { device: device.name, room: device.room!.name }
              }}</ion-checkbox
            >
            @if (isTicked && outcomeById().get(device.id); as outcome) {
              <ui-status-icon
                slot="end"
                [status]="outcome"
                [label]="outcomeTexts[outcome] | translate"
              />
            }
          </ion-item>
        }
        <ui-data-status-row [data]="deviceList" [itemCount]="devices().length" />
      </ion-list>
      @if (drawn.hasMore()) {
        <ui-list-end (approached)="drawn.renderMore()" />
      }
    </ion-content>
    <ui-page-footer>
      <ui-action-button
        [label]="'ConfigureAlexaPage.configure' | translate"
        [disabled]="isBusy()"
        (click)="configure()"
      />
    </ui-page-footer>
  `,
  styles: `
    ion-checkbox {
      overflow-wrap: anywhere;

      &.checkbox-disabled {
        opacity: 1;
        color: var(--text-disabled);
      }
    }
  `,
})
export class ConfigureAlexaPage {
  protected readonly outcomeTexts = outcomeTexts;
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly addresses = inject(DeviceAddresses);

  protected readonly deviceList = homeRecords(['devices']).devices;
  /** Those that have something to be named, in their rooms' order. */
  protected readonly devices = computed(() =>
    devicesOfHome({ rooms: this.deviceList.value()?.rooms ?? [] }).filter(
      ({ switches }) => switches.length,
    ),
  );
  protected readonly drawn = scrollRows(this.devices);
  /** Ids of the chosen devices. */
  protected readonly selectedIds = signal<ReadonlySet<string>>(new Set());
  /** By the device's id, what came of the last request. */
  protected readonly outcomeById = signal<ReadonlyMap<string, OperationStatus | undefined>>(
    new Map(),
  );
  protected readonly isBusy = computed(() => [...this.outcomeById().values()].includes('busy'));

  constructor() {
    void this.addresses.refresh();
  }

  protected select({ id }: ListedDevice, isSelected: boolean) {
    this.selectedIds.update((ids) => toggleInSet(ids, id, isSelected));
    this.setOutcome(id, undefined);
  }

  protected async configure() {
    if (this.isBusy()) return;
    const chosen = this.devices().filter(({ id }) => this.selectedIds().has(id));
    for (const { id } of chosen) this.setOutcome(id, 'busy');
    // Another phone may have renamed them while the page stood open.
    await undefinedOnTimeout(new Promise((read) => this.deviceList.load(read)));
    for (const { id } of chosen) {
      const device = this.devices().find((one) => one.id === id);
      if (device) void this.send(device);
      else this.setOutcome(id, undefined);
    }
  }

  private setOutcome = (id: string, outcome: OperationStatus | undefined) =>
    this.outcomeById.update((known) => new Map(known).set(id, outcome));

  private async send(device: ListedDevice) {
    const { id, info } = device;
    const { apikey = '', apiSecret, wifi_local_name = '' } = info;
    await this.addresses.whenLoaded();
    const address = this.local.getLocalIp(wifi_local_name);
    if (!address) return this.setOutcome(id, 'failed');
    this.local.setSecret(id, apiSecret);
    this.localComm
      .sendConf(`http://${address}`, `/config?apikey=${apikey}`, alexaNamesConfig(device), id)
      .subscribe({
        next: () => this.setOutcome(id, 'done'),
        error: () => this.setOutcome(id, 'failed'),
      });
  }
}
