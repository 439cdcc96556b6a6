import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import {
  add,
  flameOutline,
  remove,
  snowOutline,
  thermometerOutline,
  waterOutline,
} from 'ionicons/icons';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { Say } from '../core/dialogs/say.service';
import { homeRecords } from '../core/homes/home-records';
import { shownRecord } from '../core/homes/shown-record';
import { DeviceMessage, DeviceStateMessage } from '../core/model/device-message';
import { onEntry } from '../core/pages/on-entry';
import { visitOf } from '../core/pages/visit';
import { onReturn } from '../core/pages/when-online';
import { whileAlive } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { turnOff, turnOn } from '../ui/remote/key-looks';
import { PageHeader } from '../ui/page-header';
import { RemoteLayout, RemoteRow } from '../ui/remote/remote-layout';
import { SpeedGauge } from '../ui/speed-gauge';
import {
  afterReport,
  commandOf,
  fanBars,
  fanWord,
  ThermostatKey,
  ThermostatState,
} from './thermostat';

declare module '../core/pages/page-records' {
  interface PageRecords {
    /** Of its record. */
    ThermostatPage: { id: string };
  }
}

const [cool, heat, dry] = [
  { icon: snowOutline, name: 'ThermostatPage.cool' },
  { icon: flameOutline, name: 'ThermostatPage.heat' },
  { icon: waterOutline, name: 'ThermostatPage.dry' },
];

/** A thermostat as it reports itself, and the keys that command it; they never change what is shown. */
@Component({
  selector: 'page-real-remote',
  imports: [IonContent, IonIcon, IonSpinner, PageHeader, RemoteLayout, SpeedGauge, TranslatePipe],
  template: `
    <ui-page-header [title]="device()?.device_name ?? ''" backTo="/app/rooms">
      @if (waitFlag()) {
        <ion-spinner [attr.aria-label]="'common.loading' | translate" />
      }
    </ui-page-header>
    <ion-content class="narrow">
      @let now = state();
      <div class="page">
        <section [class.lit]="now.p" aria-live="polite">
          <p class="room">
            @if (now.rt) {
              {{ 'ThermostatPage.roomtemp' | translate }}: <b>{{ now.rt }}<small>°C</small></b>
            }
          </p>
          @if (now.p) {
            <div class="wanted">
              @if (now.t !== undefined) {
                {{ degrees()[0] }}
                <span
                  ><sup>°C</sup>
                  @if (degrees()[1]; as part) {
                    <b>.{{ part }}</b>
                  }
                </span>
              }
            </div>
          } @else {
            <div class="off">{{ 'ThermostatPage.turnedOff' | translate }}</div>
          }
          <footer>
            @if (now.p && now.m !== undefined) {
              @let mode = modeOf(now.m);
              <span class="mode">
                <ion-icon aria-hidden="true" [icon]="mode.icon" />
                {{ mode.name | translate }}
              </span>
            }
            @if (now.f !== undefined) {
              <ui-speed-gauge
                [label]="'ThermostatPage.speed' | translate"
                [speed]="fanWord(now.f) | translate"
                [bars]="fanBars(now.f)"
              />
            }
          </footer>
        </section>
        <ui-remote-layout [wide]="true" [rows]="rows" />
      </div>
    </ion-content>
  `,
  styleUrl: './thermostat.scss',
})
export class ThermostatPage {
  private readonly visit = visitOf('ThermostatPage');
  protected readonly device = shownRecord('ThermostatPage', 'devices', () => this.visit()?.id);
  protected readonly state = signal<ThermostatState>({});
  /** The broker hears it. */
  private readonly status = signal(false);
  protected readonly waitFlag = signal(false);
  protected readonly degrees = computed(() => String(this.state().t).split('.'));
  protected readonly modeOf = (mode: number) => [cool, heat][mode] ?? dry;
  protected readonly fanWord = fanWord;
  protected readonly fanBars = fanBars;

  private readonly ds = inject(DataService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly say = inject(Say);

  protected readonly rows: RemoteRow[] = [
    [
      { ...turnOn, press: () => this.triggerThermostat('on') },
      { ...turnOff, press: () => this.triggerThermostat('off') },
      { label: 'RealRemotePage.mode', press: () => this.triggerThermostat('mode') },
    ],
    [
      {
        more: {
          label: 'RealRemotePage.warmer',
          icon: add,
          press: () => this.triggerThermostat('warmer'),
        },
        sign: { label: 'RealRemotePage.temperature', icon: thermometerOutline },
        less: {
          label: 'RealRemotePage.cooler',
          icon: remove,
          press: () => this.triggerThermostat('cooler'),
        },
      },
    ],
    [
      {
        label: 'RealRemotePage.fanSpeed',
        glyph: 'var(--glyph-fan)',
        named: true,
        press: () => this.triggerThermostat('fan'),
      },
    ],
  ];

  constructor() {
    homeRecords(['devices'], 60_000);
    // Its answer may come before the page has slid in.
    whileAlive('_mqt', (message) => this.handleMqttMessage(message));
    const isKnown = computed(() => !!this.device());
    effect(() => isKnown() && untracked(this.ask));
    onEntry(this.ask);
    onReturn(this.ask);
  }

  /** Has it tell how it is. */
  private readonly ask = () => {
    const { wd_id, device_info } = this.device() ?? {};
    if (wd_id) this.mqtt.unsafePublish(wd_id, device_info?.encryptKey);
  };

  private handleMqttMessage(message: DeviceMessage) {
    if (!message.device_id || message.device_id !== this.device()?.wd_id) return;
    this.status.set([1, 3].includes(Number(message.status)));
    const { tmst } = (message as Partial<DeviceStateMessage>).data?.other ?? {};
    if (tmst) this.state.update((known) => afterReport(known, tmst));
  }

  private triggerThermostat(key: ThermostatKey) {
    const { _id: UDid } = this.device() ?? {};
    if (!UDid || !this.status())
      return this.say.alert('common.unableToCommunicate', 'common.unableToCommunicate2');
    const command = commandOf(this.state(), key);
    if (!command) return;
    this.waitFlag.set(true);
    const done = () => this.waitFlag.set(false);
    this.ds.postTriggerThermostat({ type: 'thermostat', UDid, ...command }, done, done);
  }
}
