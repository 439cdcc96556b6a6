/*
 * Takes a network name and password, lets the user tick devices and then shows how the move goes
 * for each one. The devices, their ticks and their outcomes live in WifiChange, which this
 * component provides itself, so each opened modal starts with fresh state. Input is checked before
 * the device list appears, and submitting starts the move before the progress step is shown. That
 * step lists the devices that were started, offers a retry for failed ones and can be completed
 * once all of them have succeeded.
 */
import { Component, computed, ElementRef, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { refreshOutline, wifiOutline } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { WifiPasswords } from '../core/devices/wifi-passwords';
import { exclusiveAction, exclusiveActionPerId } from '../core/pages/exclusive-request';
import { ListEnd, scrollRows } from '../ui/scroll-rows';
import { Field } from '../ui/field';
import { MarkedText } from '../ui/marked-text';
import { StatusIcon } from '../ui/setup/status-icon';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupStep } from '../ui/setup/setup-step';
import { ShowPassword } from '../ui/show-password';
import { WifiChange, WifiDevice } from './wifi-change';

/**
 * The value picks the template's case, the label of the next button and what that button does, so
 * a new step needs an entry in each of these.
 */
type Step = 'network' | 'devices' | 'progress';

/**
 * The keys are the outcomes of a device. The template reads an outcome that is not set as 'busy'.
 */
const outcomeLabels = {
  busy: 'WifiConfigPage.isWaiting',
  done: 'WifiConfigPage.isDone',
  failed: 'WifiConfigPage.isFailed',
};

/** Moves online devices to another Wi-Fi in three steps: network, devices, progress. */
@Component({
  selector: 'page-wifi-config',
  imports: [
    DataStatusRow,
    Field,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonItem,
    IonList,
    IonListHeader,
    IonSpinner,
    ListEnd,
    MarkedText,
    Row,
    SetupFrame,
    ShowPassword,
    StatusIcon,
    TranslatePipe,
  ],
  providers: [WifiChange],
  template: `
    @let shown = step();
    <ui-setup-frame
      [step]="setup"
      [showNumber]="false"
      [title]="'WifiConfigPage.title' | translate"
      [back]="step() !== 'progress' && goBack"
      [cancel]="isNarrow() || step() === 'progress' ? leave : false"
      [nextLabel]="nextLabel() | translate"
      [canContinue]="step() !== 'progress' || isComplete()"
      (next)="goToNextStep(shown)"
    >
      @switch (step()) {
        @case ('network') {
          <div class="intro">
            <ion-icon aria-hidden="true" [icon]="icons.wifiOutline" />
            <h2>{{ 'WifiConfigPage.heading' | translate }}</h2>
            <p>{{ 'WifiConfigPage.text' | translate }}</p>
            <p>{{ 'WifiConfigPage.text2' | translate }}</p>
          </div>
          <ion-list>
            <ui-field
              [label]="'WifiConfigPage.name' | translate"
              [placeholder]="'WifiConfigPage.ssid' | translate"
              [(value)]="ssid"
            />
            <ui-field
              enterKeyHint="done"
              [type]="isPasswordShown() ? 'text' : 'password'"
              [label]="'WifiConfigPage.password' | translate"
              [placeholder]="'WifiConfigPage.password' | translate"
              [(value)]="password"
            />
          </ion-list>
          <ui-show-password
            [label]="'common.seePassword' | translate"
            [(shown)]="isPasswordShown"
          />
        }
        @case ('devices') {
          <p class="section-heading">{{ 'WifiConfigPage.all' | translate }}</p>
          @for (group of groups(); track group.room) {
            <ion-list>
              <ion-list-header>
                {{ group.room || ('WifiConfigPage.other' | translate) }}
              </ion-list-header>
              @for (device of group.devices; track device.id) {
                <ion-item (click)="explainOffline(device)">
                  <ion-checkbox
                    [checked]="device.isSelected()"
                    [disabled]="!device.isOnline()"
                    (ionChange)="device.isSelected.set($event.detail.checked)"
                    >{{ device.name }}</ion-checkbox
                  >
                  @if (!device.isOnline()) {
                    <ion-button
                      slot="end"
                      fill="clear"
                      [attr.aria-label]="'WifiConfigPage.retry' | translate: device"
                      (click)="checkDeviceStatus(device.id, device); $event.stopPropagation()"
                    >
                      @if (checkDeviceStatus.busy().has(device.id)) {
                        <ion-spinner aria-hidden="true" />
                      } @else {
                        <ion-icon
                          slot="icon-only"
                          aria-hidden="true"
                          [icon]="icons.refreshOutline"
                        />
                      }
                    </ion-button>
                  }
                </ion-item>
              }
            </ion-list>
          }
          @if (renderedDevices.hasMore()) {
            <ui-list-end (approached)="renderedDevices.renderMore()" />
          }
          <ion-list>
            <ui-data-status-row
              [data]="wifiChange.deviceList"
              [itemCount]="wifiChange.devices().length"
            />
          </ion-list>
        }
        @case ('progress') {
          <p class="section-heading" role="status">
            <ui-marked-text [text]="progressText()" />
          </p>
          <ion-list>
            @for (device of renderedProgress.rows(); track device.id) {
              @let outcome = device.outcome() ?? 'busy';
              <ui-row
                [label]="device.name"
                [description]="device.room || ('WifiConfigPage.other' | translate)"
              >
                @if (outcome === 'failed') {
                  <ion-button
                    slot="end"
                    fill="clear"
                    [attr.aria-label]="'WifiConfigPage.retry' | translate: device"
                    (click)="wifiChange.configure(device)"
                    ><ion-icon slot="icon-only" aria-hidden="true" [icon]="icons.refreshOutline"
                  /></ion-button>
                }
                <ui-status-icon
                  slot="end"
                  [status]="outcome"
                  [label]="outcomeLabels[outcome] | translate"
                />
              </ui-row>
            }
          </ion-list>
          @if (renderedProgress.hasMore()) {
            <ui-list-end (approached)="renderedProgress.renderMore()" />
          }
        }
      }
    </ui-setup-frame>
  `,
  styleUrl: './wifi-config.scss',
})
export class WifiConfigPage {
  protected readonly setup = new SetupStep();
  /**
   * Has to stay above the fields that pass its signals to scrollRows, as those read it while the
   * component is being created.
   */
  protected readonly wifiChange = inject(WifiChange);
  protected readonly icons = { refreshOutline, wifiOutline };
  protected readonly outcomeLabels = outcomeLabels;
  protected readonly step = signal<Step>('network');
  protected readonly ssid = signal('');
  protected readonly password = signal('');
  protected readonly isPasswordShown = signal(false);
  protected readonly renderedDevices = scrollRows(this.wifiChange.devices);
  /**
   * Groups are built from the rows rendered so far, so they grow as the user scrolls. They appear
   * in the order of their first device: Kitchen, Hall, Kitchen gives Kitchen with two devices,
   * then Hall. Devices without a room share the key undefined and get the 'other' heading.
   */
  protected readonly groups = computed(() =>
    [...Map.groupBy(this.renderedDevices.rows(), ({ room }) => room)].map(([room, devices]) => ({
      room,
      devices,
    })),
  );
  protected readonly renderedProgress = scrollRows(this.wifiChange.started);
  /**
   * Succeeded devices are a subset of the started ones, so equal counts mean that all are done.
   * With 3 started and 2 succeeded the button stays disabled, and the user can still leave through
   * Cancel. A retry turns 'failed' into 'busy', which keeps the device among the started ones.
   */
  protected readonly isComplete = computed(
    () => this.wifiChange.succeeded().length === this.wifiChange.started().length,
  );
  /**
   * A computed runs when it is first read, so it may use the say field although that is declared
   * further down.
   */
  protected readonly progressText = computed(() => {
    const moved = this.wifiChange.succeeded().length;
    const asked = this.wifiChange.started().length;
    return this.say.translate('WifiConfigPage.configuring', { moved, asked });
  });
  protected readonly nextLabel = computed(
    () =>
      ({ network: 'common.next', devices: 'common.submit', progress: 'WifiConfigPage.done' })[
        this.step()
      ],
  );
  /**
   * The host element, in which showStep looks for the scrolling content.
   */
  private readonly page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly passwords = inject(WifiPasswords);
  private readonly say = inject(Say);

  /** Wide screens have no Cancel button in the first steps: Back leads out. */
  protected isNarrow = () => matchMedia('(max-width: 650px)').matches;
  protected leave = () => this.setup.back(0);

  /**
   * An arrow function, because the template hands it to the frame as a value and it has to keep
   * its this. The template passes false in the progress step, so there is no way back once the
   * network was sent.
   */
  protected goBack = () => (this.step() === 'network' ? this.leave() : this.showStep('network'));

  /** `step` is the one that was shown when the button was tapped. */
  protected goToNextStep(step: Step) {
    if (step === 'network') void this.goToDeviceList();
    else if (step === 'devices') this.newWifiConfig();
    else void this.leave();
  }

  /**
   * The frame stays in place while its content is switched, so without the scroll a new step could
   * open halfway down.
   */
  private showStep(step: Step) {
    this.step.set(step);
    void this.page.querySelector('ion-content')?.scrollToTop();
  }

  private readonly goToDeviceList = exclusiveAction(async () => {
    // Surrounding spaces are typing errors: no device would find the network.
    this.ssid.update((ssid) => ssid.trim());
    // Both values are required, so a network without a password is not accepted. As the name is
    // already trimmed, ' Home ' passes as 'Home', while a name of spaces alone ends here.
    if (!this.ssid() || !this.password())
      return this.say.alert('WifiConfigPage.invalid', 'WifiConfigPage.invalidText');
    // Undefined stops the user at this step. Otherwise the returned text replaces the typed one,
    // so the password that is sent later is the checked one.
    const password = this.passwords.trimAndCheck(this.password());
    if (password === undefined) return;
    this.password.set(password);
    if (!(await this.passwords.confirm())) return;
    // Until now the ticks followed which devices were online. This has to come before the list is
    // shown, or a device that drops off or comes back would change a tick the user has just made.
    // It stays fixed if the user goes back and enters another network.
    this.wifiChange.fixSelection();
    this.showStep('devices');
  });

  private newWifiConfig() {
    // With nothing ticked the progress step would have no rows and count as complete at once, so
    // the user stays at the list.
    if (!this.wifiChange.selected().length)
      return this.say.alert('WifiConfigPage.alert', 'WifiConfigPage.noneChosen');
    // The network's password may have changed, and the devices do not report whether this one is right.
    this.passwords.remove(this.ssid());
    // Each selected device is marked 'busy' before start() returns, so the progress step already
    // has its rows when it appears.
    this.wifiChange.start(this.ssid(), this.password());
    this.showStep('progress');
  }

  /**
   * Handles a tap on the whole row, as the disabled checkbox of an offline device gives no reason.
   * While a check is running it stays quiet, because that check reports its own result. The retry
   * button stops its click from reaching the row.
   */
  protected explainOffline(device: WifiDevice) {
    if (device.isOnline() || this.checkDeviceStatus.busy().has(device.id)) return;
    this.say.alert('WifiConfigPage.offline', 'WifiConfigPage.offlineText');
  }

  /** Checks whether the device is online again. */
  protected readonly checkDeviceStatus = exclusiveActionPerId(async (_id, device: WifiDevice) => {
    // The device may come online through another message while the check is waiting, so its
    // current state is read again after the wait. In that case there is no alert, and ticking the
    // device is left to the user, whereas a confirmed check ticks it.
    if (!(await this.wifiChange.checkPresence(device)) && !device.isOnline())
      this.say.alert('WifiConfigPage.offline', 'WifiConfigPage.offlineText');
  });
}
