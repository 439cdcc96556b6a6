import { DecimalPipe } from '@angular/common';
import { Component, computed, inject, input, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { informationCircle } from 'ionicons/icons';
import { DeviceDetails, DeviceProbe } from '../core/devices/device-probe';
import { refreshIfDeviceGone } from '../core/devices/device-gone';
import { confirmAndSend } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { UserDevice } from '../core/model/device';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { DeviceHealth } from '../core/rest/devices.calls';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { signalGrade } from './signal-grade';

/** Maintenance commands that a device accepts remotely. */
const actions = [
  {
    action: 'reset',
    name: 'DeviceHealthPage.reset',
    help: 'DeviceHealthPage.resetHelp',
    question: 'DeviceHealthPage.resetSure',
  },
  {
    action: 'mcurst',
    name: 'DeviceHealthPage.resetMcu',
    help: 'DeviceHealthPage.resetMcuHelp',
    question: 'DeviceHealthPage.resetMcuSure',
  },
  {
    action: 'delDevice',
    name: 'DeviceHealthPage.forget',
    help: 'DeviceHealthPage.forgetHelp',
    question: 'DeviceHealthPage.forgetSure',
  },
] as const;

/** A device's uptime and signal, its live data from the LAN, and maintenance commands. */
@Component({
  selector: 'page-device-health',
  imports: [
    DataStatusRow,
    DecimalPipe,
    IonContent,
    IonIcon,
    IonItem,
    IonList,
    IonListHeader,
    ModalHeader,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'DeviceHealthPage.title' | translate" />
    <ion-content class="narrow">
      @let strength = details().signalStrength;
      @if (details().message || strength) {
        <ion-list>
          <ion-list-header>{{ 'DeviceHealthPage.historical' | translate }}</ion-list-header>
          @if (details().message) {
            <ui-row [label]="'DeviceHealthPage.uptime' | translate" [description]="uptime()" />
          }
          @if (strength) {
            <ui-row
              [label]="'DeviceHealthPage.strength' | translate"
              [description]="
                'DeviceHealthPage.strengthIs'
                  | translate: { strength: (strength | number: '1.2-2') }
              "
              [value]="signalGrade(strength) | translate"
            />
          }
        </ion-list>
      }
      <ion-list>
        <ion-list-header>{{ 'DeviceHealthPage.live' | translate }}</ion-list-header>
        @if (liveData.status() === 'loading') {
          <ui-data-status-row [data]="liveData" />
        }
        @for (row of rows(); track row.label) {
          <ui-row [label]="row.label | translate" [value]="row.value" />
        }
        @if (liveData.status() === 'failed') {
          <ion-item>
            <ion-icon slot="start" aria-hidden="true" [icon]="informationCircle" />
            {{ 'DeviceHealthPage.notInLan' | translate }}
          </ion-item>
        }
      </ion-list>
      <ion-list>
        <ion-list-header>{{ 'DeviceHealthPage.actions' | translate }}</ion-list-header>
        @for (row of actions; track row.action) {
          <ui-row
            opens="action"
            [label]="row.name | translate"
            [description]="row.help | translate"
            (click)="sendAction(row)"
          />
        }
      </ion-list>
    </ion-content>
  `,
  styles: `
    ion-item > ion-icon[slot='start'] {
      color: var(--danger);
    }
  `,
})
export class DeviceHealthPage implements OnInit {
  readonly device = input.required<UserDevice>();
  /** Of the last seven days. */
  readonly details = input.required<DeviceHealth>();
  protected readonly actions = actions;
  protected readonly informationCircle = informationCircle;
  protected readonly signalGrade = signalGrade;
  private readonly confirmAndSend = confirmAndSend();
  private readonly ds = inject(DataService);
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly probe = inject(DeviceProbe);
  private readonly say = inject(Say);

  /** The cloud sends this text in English only. */
  protected readonly uptime = computed(() => {
    const { message = '' } = this.details();
    const days = /^uptime of the device is (\d+) days$/.exec(message)?.[1];
    return days
      ? this.say.translate('DeviceHealthPage.days', { days })
      : this.say.translate('DeviceHealthPage.current', { message });
  });

  protected readonly liveData = cloudData<DeviceDetails>((ok, err) => {
    const { wd_id, device_info = {} } = this.device();
    this.probe.getDetails(wd_id, device_info).then(ok, () => err());
  });
  protected readonly rows = computed(() => {
    const live = this.liveData.value();
    if (!live) return [];
    const { version, mac, network, deviceip, rssi, mqttStatus } = live;
    const status = mqttStatus ? 'DeviceHealthPage.connected' : 'DeviceHealthPage.disconnected';
    return [
      { label: 'DeviceHealthPage.version', value: version },
      { label: 'DeviceHealthPage.mac', value: mac },
      { label: 'DeviceHealthPage.network', value: network },
      { label: 'DeviceHealthPage.ip', value: deviceip },
      { label: 'DeviceHealthPage.rssi', value: rssi },
      { label: 'DeviceHealthPage.internet', value: this.say.translate(status) },
    ].flatMap(({ label, value }) => (value ? { label, value } : []));
  });

  ngOnInit() {
    this.liveData.load();
  }

  protected sendAction({ action, name, question }: (typeof actions)[number]) {
    const { wd_id, wubo_device_id = wd_id } = this.device();
    void this.confirmAndSend(
      { head: name, text: question, ok: name, expires: true },
      (ok, err) => this.ds.postRPCFeature({ wd_id, wubo_device_id, action }, ok, err),
      () => undefined,
      this.refreshIfGone,
    );
  }
}
