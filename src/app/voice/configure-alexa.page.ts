import { Component, computed, inject, Signal, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { LocalCommService } from '../core/transport/local-comm.service';
import { HomeAddresses } from '../core/devices/home-addresses';
import { devicesOfHome, KnownDevice } from '../core/devices/known-device';
import { RoomsDeviceList } from '../core/model/device';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { drawnPart, ListEnd } from '../ui/drawn-part';
import { Foot } from '../ui/foot';
import { Outcome, OutcomeSign } from '../ui/setup/outcome-sign';
import { PageHeader } from '../ui/page-header';
import { ReadingRow } from '../ui/reading-row';
import { alexaNames } from './alexa-names';

class Choice {
  readonly ticked = signal(false);
  /** What came of the last request, as far as its row tells. */
  readonly outcome = signal<Outcome | undefined>(undefined);

  constructor(readonly device: KnownDevice) {}
}

const outcomes = {
  busy: 'ConfigureAlexaPage.busy',
  done: 'ConfigureAlexaPage.done',
  failed: 'ConfigureAlexaPage.failed',
};

/** Gives the switches of chosen devices the names by which Alexa knows them, and stores these in the devices. */
@Component({
  selector: 'page-configure-alexa',
  imports: [
    ActionButton,
    Foot,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    ListEnd,
    OutcomeSign,
    PageHeader,
    ReadingRow,
    TranslatePipe,
  ],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'ConfigureAlexaPage.title' | translate" />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'ConfigureAlexaPage.select' | translate }}</ion-list-header>
        @for (row of drawn.rows(); track row) {
          <ion-item>
            <ion-checkbox
              justify="start"
              labelPlacement="end"
              [checked]="row.ticked()"
              [disabled]="busy()"
              (ionChange)="tick(row, $event.detail.checked)"
              >{{
                'ConfigureAlexaPage.device'
                  | translate: { device: row.device.name, room: row.device.room!.name }
              }}</ion-checkbox
            >
            @if (row.ticked() && row.outcome(); as outcome) {
              <ui-outcome-sign slot="end" [of]="outcome" [label]="outcomes[outcome] | translate" />
            }
          </ion-item>
        }
        <ui-reading-row [of]="devices" [count]="choices().length" />
      </ion-list>
      @if (drawn.hasMore()) {
        <ui-list-end (near)="drawn.drawMore()" />
      }
    </ion-content>
    <ui-foot>
      <ui-action-button
        [label]="'ConfigureAlexaPage.configure' | translate"
        [disabled]="busy()"
        (click)="configure()"
      />
    </ui-foot>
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
  protected readonly outcomes = outcomes;
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly addresses = inject(HomeAddresses);

  protected readonly devices = reading<RoomsDeviceList>((ok, err) =>
    this.ds.getSboards(
      this.local.getCurrentHome() ?? '',
      ok,
      err,
      false,
      'room,swappliance,wubodevice',
    ),
  );
  /** Those that have something to be named, in their rooms' order. */
  protected readonly choices: Signal<Choice[]> = computed(() =>
    devicesOfHome({ rooms: this.devices.value()?.rooms ?? [] })
      .filter(({ switches }) => switches.length)
      .map((device) => new Choice(device)),
  );
  protected readonly drawn = drawnPart(this.choices);
  protected readonly busy = computed(() =>
    this.choices().some(({ outcome }) => outcome() === 'busy'),
  );

  constructor() {
    this.devices.load();
    void this.addresses.renew();
  }

  protected tick({ ticked, outcome }: Choice, isTicked: boolean) {
    ticked.set(isTicked);
    outcome.set(undefined);
  }

  protected configure() {
    if (this.busy()) return;
    for (const choice of this.choices()) if (choice.ticked()) void this.send(choice);
  }

  private async send({ device, outcome }: Choice) {
    const { id, info } = device;
    const { apikey = '', apiSecret, wifi_local_name = '' } = info;
    outcome.set('busy');
    await this.addresses.known();
    const address = this.local.getLocalIp(wifi_local_name);
    if (!address) return outcome.set('failed');
    this.local.setSecret(id, apiSecret);
    this.localComm
      .sendConf(`http://${address}`, `/config?apikey=${apikey}`, alexaNames(device), id)
      .subscribe({ next: () => outcome.set('done'), error: () => outcome.set('failed') });
  }
}
