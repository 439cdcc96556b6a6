/*
 * Shows one pump, found by the id in the page's parameters, and keeps its state and energy up to
 * date. The record found for that id is passed by an effect to `showDevice`, which fills
 * `screenDevices`; `motor` is the first device there, and the switches, health and signal bars are
 * all computed from it. Two separate conditions steer the template: `isOnline` decides which parts
 * exist, while `isReachable` decides whether reported values may be shown. Entering the page, a
 * due refresh and a newly shown device all lead to `refresh`, whereas the header button goes
 * through `doRefresh`.
 */
import { Component, computed, effect, ElementRef, inject, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { refreshOutline, warningOutline } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { deviceCommands } from '../core/devices/device-commands';
import { screenDevices } from '../core/devices/screen-devices';
import { devicesOfHome } from '../core/devices/listed-device';
import { LiveSwitch } from '../core/devices/live-device';
import { todaysEnergy } from '../core/devices/todays-energy';
import { Say } from '../core/dialogs/say.service';
import { homeRecords } from '../core/homes/home-records';
import { shownRecord } from '../core/homes/shown-record';
import { UserDevice } from '../core/model/device';
import { onPageEnter } from '../core/pages/on-page-enter';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue, whenOnline } from '../core/pages/refresh';
import { LocalService } from '../core/storage/local.service';
import { SwitchesModals } from '../switches/switches.modals';
import { EnergyCard } from '../ui/energy-card';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { MotorSwitch } from './motor-switch';
import { SensorsModals } from './sensors.modals';

/**
 * Declaration merging adds this page's entry to the shared `PageParams` interface, so the
 * parameters are declared beside the page that reads them.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Id of the device's record. */
    MotorSwitchesPage: { id: string };
  }
}

/**
 * The refresh icon turns for this fixed time, whether or not the pump has answered by then.
 */
const refreshIconMs = 1500;

/** A pump with its health, its energy and its switches, which fall back to SMS. */
@Component({
  selector: 'page-motor-switches',
  imports: [
    DataStatusRow,
    EnergyCard,
    IonButton,
    IonContent,
    IonIcon,
    IonList,
    MotorSwitch,
    PageHeader,
    TranslatePipe,
  ],
  template: `
    <ui-page-header
      backTo="/app/rooms"
      [title]="device()?.device_name || ('MotorSwitchesPage.title' | translate)"
    >
      @if (isOnline()) {
        <ion-button
          [attr.aria-label]="'MotorSwitchesPage.refresh' | translate"
          (click)="doRefresh(true, true)"
        >
          <ion-icon
            slot="icon-only"
            aria-hidden="true"
            [class.turn]="isRefreshing()"
            [icon]="icons.refreshOutline"
          />
        </ion-button>
      }
    </ui-page-header>
    <ion-content>
      @if (motor(); as motor) {
        <div class="facts">
          <div>
            <b>{{ isReachable() ? (motor.watts() ?? 0) + 'W' : '-' }}</b>
            <span>{{ 'MotorSwitchesPage.livePower' | translate }}</span>
          </div>
          <div role="status" [attr.aria-label]="'MotorSwitchesPage.health' | translate">
            @if (health(); as health) {
              @if (health.isAlarm) {
                <ion-icon aria-hidden="true" [icon]="icons.warningOutline" />
              } @else {
                <i class="light" [class.good]="health.isGood"></i>
              }
              <span>{{ health.text | translate }}</span>
            } @else {
              <b>-</b>
              <span>{{ 'MotorSwitchesPage.health' | translate }}</span>
            }
          </div>
          <div>
            @if (isReachable()) {
              <span class="bars" role="img" [attr.aria-label]="signalBars() + '/4'">
                @for (bar of [1, 2, 3, 4]; track bar) {
                  <i [class.on]="bar <= signalBars()" [style.height.%]="25 * bar"></i>
                }
              </span>
            } @else {
              <b>-</b>
            }
            <span>{{ 'MotorSwitchesPage.signalStrength' | translate }}</span>
          </div>
        </div>
        @if (isOnline()) {
          <ui-energy-card
            [title]="'MotorSwitchesPage.powerConsumption' | translate"
            [data]="energy"
            (click)="goToChartDetails()"
          />
        }
        @for (tile of liveSwitches(); track tile) {
          <sensors-motor-switch
            [liveSwitch]="tile"
            [isOnline]="isOnline()"
            [isReachable]="isReachable()"
            (toggled)="commands.setOn(tile, $event)"
            (settingsTapped)="goToStats(tile)"
          />
        }
        @if (isReachable() && motor.hasMainsPower() !== undefined) {
          <div class="mains">
            {{ 'MotorSwitchesPage.acPresence' | translate }}
            <b [class.good]="motor.hasMainsPower()"
              ><i class="light" [class.good]="motor.hasMainsPower()"></i>
              {{
                (motor.hasMainsPower() ? 'MotorSwitchesPage.online' : 'MotorSwitchesPage.offline')
                  | translate
              }}</b
            >
          </div>
        }
      } @else {
        <ion-list><ui-data-status-row [data]="deviceList" /></ion-list>
      }
    </ion-content>
  `,
  styleUrl: './motor-switches.scss',
})
export class MotorSwitchesPage {
  private readonly params = pageParams('MotorSwitchesPage');
  protected readonly icons = { refreshOutline, warningOutline };
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly sensorsModals = inject(SensorsModals);
  private readonly switchesModals = inject(SwitchesModals);

  protected readonly deviceList = homeRecords(['devices'], 60_000).devices;
  /**
   * The id is read inside a function, so the record follows a change of the page's parameters.
   */
  protected readonly device = shownRecord('MotorSwitchesPage', 'devices', () => this.params()?.id);
  private readonly screenDevices = screenDevices('room');
  /**
   * The function passed here asks for a forced refresh with a toast, just as the header button
   * does.
   */
  protected readonly commands = deviceCommands(this.screenDevices, () =>
    this.doRefresh(true, true),
  );
  /** Decides the layout, so short connection losses do not change it. */
  protected readonly isOnline = signal(this.local.getInternetStatus() === 'online');
  protected readonly isRefreshing = signal(false);
  protected readonly energy = todaysEnergy(() => this.screenDevices.devices().map(({ id }) => id));

  /**
   * Undefined until `showDevice` has set a device; until then the template shows the status row of
   * `deviceList` instead.
   */
  protected readonly motor = computed(() => this.screenDevices.devices()[0]);
  protected readonly liveSwitches = computed(() => {
    const motor = this.motor();
    // Switches without a name and those of a type other than `dual` get no tile.
    const switches = motor
      ?.listed()
      .switches.filter(({ name, switch_type }) => name && switch_type === 'dual');
    // The `!` holds because `switches` exists only if there is a motor; without one the list is
    // empty. The template tracks tiles by identity, so a different object for the same switch
    // would rebuild its tile.
    return switches?.map(({ switch_no }) => motor!.switchAt(Number(switch_no))) ?? [];
  });
  /** Otherwise its last report says nothing, as it may have been switched by text message. */
  protected readonly isReachable = computed(() => {
    const isPhoneOffline = this.local.getInternetStatus() === 'offline';
    // A missing motor counts as `none` too, so nothing passes for reachable before the device is
    // set.
    return (this.motor()?.reachability(isPhoneOffline) ?? 'none') !== 'none';
  });
  protected readonly health = computed(() => {
    // Code 0 stands in both when the pump is unreachable and when it has reported no health.
    const code = (this.isReachable() && this.motor()?.gsmHealth()) || 0;
    const name = AppConstants.GSM_DEVICE_HEALTH[code];
    const isGood = AppConstants.GSM_DEVICE_HEALTH_COLORS[code] === 'green';
    // Builds a translation key from the name without its first space: a name like "Low Load" would
    // give `SwitchTile.healthLowLoad`. If the code has no name, `health` is falsy and the template
    // shows a dash.
    const text = name && `SwitchTile.health${name.replace(' ', '')}`;
    return text && { text, isGood, isAlarm: code > 2 };
  });
  /** Any signal at all lights the first bar. */
  protected readonly signalBars = computed(() => {
    const strength = this.motor()?.gsmSignal() ?? 0;
    // One more bar for each 7.5 of strength: 1 gives one bar, 7.5 two, 15 three and 22.5 four.
    // Without the cap, 30 would give five bars, but the template draws four.
    return strength > 0 ? Math.min(4, 1 + Math.floor(strength / 7.5)) : 0;
  });

  constructor() {
    // Only `device` may trigger this. `showDevice` reads `motor` and then sets the devices that
    // `motor` depends on, so without `untracked` the effect would be set off by its own change.
    effect(() => {
      const device = this.device();
      untracked(() => device && this.showDevice(device));
    });
    // If the page is entered before there is a motor, nothing is requested here; `showDevice` does
    // the first refresh once the record arrives.
    onPageEnter(() => this.motor() && this.refresh());
    // Nothing in this class sets it back to false, so the online layout stays once it has been
    // reached.
    whenOnline(() => this.isOnline.set(true));
    onRefreshDue(() => this.refresh());
    // After the page was left, a toast instead of an alert tells of unconfirmed commands.
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    page.addEventListener('ionViewDidLeave', () => {
      for (const liveSwitch of this.liveSwitches()) liveSwitch.pendingCommand.set(undefined);
    });
  }

  private showDevice(device: UserDevice) {
    // Must be worked out before `set`, which replaces the motor it is compared with. A newer
    // record of the same pump then updates the screen without a further request.
    const isNew = device.wd_id !== this.motor()?.id;
    this.screenDevices.set(devicesOfHome({ other_devices: [device] }));
    if (isNew) this.refresh();
  }

  private refresh() {
    this.screenDevices.refresh();
    // The energy card is shown only in the online layout, so its data is not loaded otherwise.
    if (this.isOnline()) this.energy.load();
  }

  /** Asks the pump to report its state. */
  protected doRefresh(toast = false, force = false) {
    this.screenDevices.refresh(force);
    this.isRefreshing.set(true);
    setTimeout(() => this.isRefreshing.set(false), refreshIconMs);
    if (toast) this.say.toast('common.refreshing');
  }

  /**
   * The `!` relies on the template, where the card with this handler appears only inside the
   * branch that has a motor.
   */
  protected goToChartDetails = () =>
    this.sensorsModals.openPowerStats({ devices: [this.motor()!.id], scope: 'room' });

  protected goToStats = (liveSwitch: LiveSwitch) => this.switchesModals.openSettings(liveSwitch);
}
