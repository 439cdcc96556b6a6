/*
 * Connects the keys and the reports of a thermostat by two separate paths. A pressed key becomes a
 * command that builds on the last report and on what was commanded since, and goes out through
 * `DataService`. Reports come in as `_mqt` events, are merged into `state` and then settle the
 * commanded values. The displayed values come from `state`, so they change with a report, while
 * the spinner follows the commands that wait for a response.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { add, remove, thermometerOutline } from 'ionicons/icons';
import { deviceListCheck, refreshIfDeviceGone } from '../core/devices/device-gone';
import { lateEffectWatcher } from '../core/devices/late-effect-watcher';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { Say } from '../core/dialogs/say.service';
import { homeRecords } from '../core/homes/home-records';
import { shownRecord } from '../core/homes/shown-record';
import { DeviceMessage, DeviceStateMessage } from '../core/model/device-message';
import { onPageEnter } from '../core/pages/on-page-enter';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue } from '../core/pages/refresh';
import { onAppEvent } from '../core/pages/on-app-event';
import { commandLifetimeMs } from '../core/rest/calls';
import { DataService } from '../core/rest/data.service';
import { Write } from '../core/rest/write';
import { ClimateControl } from '../ui/climate-control';
import { PageHeader } from '../ui/page-header';
import { powerOffKey, powerOnKey } from '../ui/remote/key-appearances';
import { RemoteRow } from '../ui/remote/remote-layout';
import {
  CommandedSettings,
  fanBars,
  fanSpeedLabel,
  mergeThermostatReport,
  modeName,
  settingOf,
  ThermostatKey,
  ThermostatState,
  toCommand,
} from './thermostat';

/**
 * Adds this page to the shared parameter types by declaration merging, next to the page that reads
 * them.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Id of the device's record. */
    ThermostatPage: { id: string };
  }
}

/**
 * Shows what a thermostat reports. The keys send commands and do not change the display themselves.
 */
@Component({
  selector: 'page-real-remote',
  imports: [ClimateControl, IonContent, IonSpinner, PageHeader, TranslatePipe],
  template: `
    <ui-page-header [title]="device()?.device_name ?? ''" backTo="/app/rooms">
      @if (pendingCount()) {
        <ion-spinner [attr.aria-label]="'common.loading' | translate" />
      }
    </ui-page-header>
    <ion-content class="narrow">
      @let now = state();
      <ui-climate-control
        [on]="!!now.p"
        [roomLabel]="'ThermostatPage.roomtemp' | translate"
        [roomTemperature]="now.rt"
        [targetTemperature]="now.p ? now.t : undefined"
        [mode]="now.p && now.m !== undefined ? modeName(now.m) : undefined"
        [speedLabel]="'ThermostatPage.speed' | translate"
        [speed]="now.f === undefined ? undefined : (fanSpeedLabel(now.f) | translate)"
        [speedBars]="fanBars(now.f ?? 0)"
        [keyRows]="keyRows"
      >
        @if (!now.p) {
          {{ 'ThermostatPage.turnedOff' | translate }}
        }
      </ui-climate-control>
    </ion-content>
  `,
  styles: `
    ion-spinner {
      width: 22px;
      margin-inline-end: var(--space-2);
    }
  `,
})
export class ThermostatPage {
  private readonly params = pageParams('ThermostatPage');
  protected readonly device = shownRecord('ThermostatPage', 'devices', () => this.params()?.id);
  /**
   * Empty until the first report. As the power field is then undefined, the display starts as
   * turned off.
   */
  protected readonly state = signal<ThermostatState>({});
  /** Whether the device is connected to the broker. */
  private readonly isOnline = signal(false);
  /** Number of commands without a response. */
  protected readonly pendingCount = signal(0);
  /**
   * Kept apart from `state`, so that commanded values affect the next step but not the display.
   */
  private readonly commanded = new CommandedSettings();
  /**
   * Templates can reach members of the class but not imports, hence this and the next two fields.
   */
  protected readonly modeName = modeName;
  protected readonly fanSpeedLabel = fanSpeedLabel;
  protected readonly fanBars = fanBars;

  private readonly ds = inject(DataService);
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly isListed = deviceListCheck();
  private readonly mqtt = inject(DeviceMqttService);
  private readonly say = inject(Say);
  private readonly watchLateEffect = lateEffectWatcher();

  /**
   * Built once; the handlers read the current state when they are pressed, not when the rows are
   * created.
   */
  protected readonly keyRows: RemoteRow[] = [
    [
      { ...powerOnKey, press: () => this.triggerThermostat('on') },
      { ...powerOffKey, press: () => this.triggerThermostat('off') },
      { label: 'RealRemotePage.mode', press: () => this.triggerThermostat('mode') },
    ],
    [
      {
        increase: {
          label: 'RealRemotePage.warmer',
          icon: add,
          // Does nothing while no target temperature is known, because `toCommand` then returns
          // undefined. The same holds for the mode and fan keys and their values.
          press: () => this.triggerThermostat('warmer'),
        },
        centreLabel: { label: 'RealRemotePage.temperature', icon: thermometerOutline },
        decrease: {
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
        showLabel: true,
        press: () => this.triggerThermostat('fan'),
      },
    ],
  ];

  constructor() {
    homeRecords(['devices'], 60_000);
    // The response may arrive before the page has slid in.
    onAppEvent('_mqt', (message) => this.handleMqttMessage(message));
    // Reduced to a boolean so that the effect below runs when the device appears or goes, not
    // after every change of its record.
    const isKnown = computed(() => !!this.device());
    // `requestState` reads the device too. Without `untracked`, the effect would depend on the
    // whole record and ask again whenever it changes.
    effect(() => isKnown() && untracked(this.requestState));
    onPageEnter(this.requestState);
    onRefreshDue(this.requestState);
  }

  /** Asks the thermostat to report its state. */
  private readonly requestState = () => {
    // Without a loaded record there is nobody to ask. The effect in the constructor makes up for
    // it once the device is known.
    const { wd_id, device_info } = this.device() ?? {};
    if (wd_id) this.mqtt.unsafePublish(wd_id, device_info?.encryptKey);
  };

  private handleMqttMessage(message: DeviceMessage) {
    // Drops messages without an id and those of other devices. Before the record is loaded no id
    // matches, so messages are dropped then as well.
    if (!message.device_id || message.device_id !== this.device()?.wd_id) return;
    // `Number` makes the text '1' count like 1. A missing status gives NaN and so counts as
    // offline.
    this.isOnline.set([1, 3].includes(Number(message.status)));
    // A message without these fields still updates the online state above, but leaves the values
    // alone.
    const { tmst } = (message as Partial<DeviceStateMessage>).data?.other ?? {};
    if (!tmst) return;
    // Must come before `onReport`, which compares the commanded values with the merged state and
    // not with the bare report.
    this.state.update((before) => mergeThermostatReport(before, tmst));
    this.commanded.onReport(this.state());
  }

  private triggerThermostat(key: ThermostatKey) {
    const { _id: UDid } = this.device() ?? {};
    // Without a record or a connection nothing is sent and nothing is remembered as commanded.
    if (!UDid || !this.isOnline()) return void this.explainUnreachable(UDid);
    // Commanded values come first: if 21 is reported and 21.5 was commanded, "warmer" sends 22 and
    // not 21.5 again.
    const command = toCommand(this.commanded.applyTo(this.state()), key);
    if (!command) return;
    const { act, val } = command;
    // The same object goes to the commanded values and to the request, so a matching report can
    // confirm this very command.
    const write = new Write(commandLifetimeMs);
    const { accept, forget } = this.commanded.add(act, val, write);
    // A count and not a flag, because several commands can be under way. Both callbacks below
    // lower it by one.
    this.pendingCount.update((count) => count + 1);
    const onEnd = () => this.pendingCount.update((count) => count - 1);
    this.ds.withOptions({ write }).postTriggerThermostat(
      { type: 'thermostat', UDid, act, val },
      () => {
        // Records the time of acceptance, from which the delay for outdated reports is measured.
        accept();
        // Looks at the reported state, not the commanded one: for `act` 2 and `val` 21.5 it asks
        // whether the reported `t` is 21.5.
        this.watchLateEffect(write, () => this.state()[settingOf[act]] === val);
        onEnd();
      },
      (failure) => {
        // The next step must not build on a failed command. A newer command for the same setting
        // stays, as `forget` removes its own entry only.
        forget();
        onEnd();
        this.refreshIfGone(failure);
      },
    );
  }

  /** The page of a deleted device closes by itself and tells the user. */
  private async explainUnreachable(id: string | undefined) {
    // Compared with false on purpose: any other result, such as undefined, still leads to the
    // alert.
    if ((await this.isListed(id)) !== false)
      this.say.alert('common.unableToCommunicate', 'common.unableToCommunicate2');
  }
}
