/*
 * Lets the user tick devices that have switches, and sends each ticked device the spoken names of
 * its switches at its local address. A run marks the chosen devices busy, reloads the device list
 * and then sends to each device separately, so a failing one does not hold up the others. The map
 * of outcomes ties this together: it drives the status icons, and one busy entry in it locks the
 * checkboxes and the button.
 */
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

/**
 * Translation keys for the status icons, indexed by outcome. An undefined outcome is never looked
 * up, because the template shows an icon only when there is an outcome.
 */
const outcomeTexts = {
  busy: 'ConfigureAlexaPage.busy',
  done: 'ConfigureAlexaPage.done',
  failed: 'ConfigureAlexaPage.failed',
};

/** Writes the names by which Alexa knows the switches into the selected devices. */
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
        @for (device of visibleRows.rows(); track device.id) {
          @let isSelected = selectedIds().has(device.id);
          <ion-item>
            <ion-checkbox
              justify="start"
              labelPlacement="end"
              [checked]="isSelected"
              [disabled]="isBusy()"
              (ionChange)="select(device, $event.detail.checked)"
              >{{
                'ConfigureAlexaPage.device'
                  | translate: { device: device.name, room: device.room!.name }
              }}</ion-checkbox
            >
            @if (isSelected && outcomeById().get(device.id); as outcome) {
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
      @if (visibleRows.hasMore()) {
        <ui-list-end (approached)="visibleRows.renderMore()" />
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
  /** Devices with switches, sorted by room. */
  protected readonly devices = computed(() =>
    devicesOfHome({ rooms: this.deviceList.value()?.rooms ?? [] }).filter(
      ({ switches }) => switches.length,
    ),
  );
  /**
   * Only the rendered rows grow step by step as the end of the list is approached; configure works
   * on devices, so a run does not depend on how far the user has scrolled.
   */
  protected readonly visibleRows = scrollRows(this.devices);
  /**
   * Holds ids rather than devices, so that a selection can be matched with the list again after a
   * reload.
   */
  protected readonly selectedIds = signal<ReadonlySet<string>>(new Set());
  /** Result of the last request by device id. */
  protected readonly outcomeById = signal<ReadonlyMap<string, OperationStatus | undefined>>(
    new Map(),
  );
  /**
   * One busy device is enough to lock the form: done, busy and failed together give true, done and
   * undefined give false.
   */
  protected readonly isBusy = computed(() => [...this.outcomeById().values()].includes('busy'));

  constructor() {
    // Started early and not awaited, so the page appears at once; send waits for whenLoaded before
    // it reads an address.
    void this.addresses.refresh();
  }

  /**
   * Any change of the tick drops the old outcome, so a device that is ticked again does not show
   * the result of an earlier run.
   */
  protected select({ id }: ListedDevice, isSelected: boolean) {
    this.selectedIds.update((ids) => toggleInSet(ids, id, isSelected));
    this.setOutcome(id, undefined);
  }

  protected async configure() {
    if (this.isBusy()) return;
    const chosen = this.devices().filter(({ id }) => this.selectedIds().has(id));
    // Happens before the first await, so isBusy already refuses a second run while the list is
    // reloading. With nothing ticked no outcome is set, and the run only reloads the list.
    for (const { id } of chosen) this.setOutcome(id, 'busy');
    // Another phone may have renamed the switches.
    await undefinedOnTimeout(new Promise((resolve) => this.deviceList.load(resolve)));
    for (const { id } of chosen) {
      // The ids were chosen before the reload; looking the device up again gives send the current
      // names. A device that is gone by now loses its busy mark, which would otherwise keep the
      // form locked.
      const device = this.devices().find((one) => one.id === id);
      if (device) void this.send(device);
      else this.setOutcome(id, undefined);
    }
  }

  /**
   * Builds a new map each time, because a signal compares by identity and would not notify its
   * readers if the same map were changed in place.
   */
  private setOutcome = (id: string, outcome: OperationStatus | undefined) =>
    this.outcomeById.update((outcomes) => new Map(outcomes).set(id, outcome));

  private async send(device: ListedDevice) {
    const { id, info } = device;
    const { apikey = '', apiSecret, wifi_local_name = '' } = info;
    await this.addresses.whenLoaded();
    const address = this.local.getLocalIp(wifi_local_name);
    // Without an address nothing is sent. The change from busy to failed also releases the form.
    if (!address) return this.setOutcome(id, 'failed');
    this.local.setSecret(id, apiSecret);
    this.localComm
      .sendConf(`http://${address}`, `/config?apikey=${apikey}`, alexaNamesConfig(device), id)
      .subscribe({
        // Busy ends here or in the error handler, so each request has to deliver a value or an
        // error.
        next: () => this.setOutcome(id, 'done'),
        error: () => this.setOutcome(id, 'failed'),
      });
  }
}
