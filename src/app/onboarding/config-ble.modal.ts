import { Component, computed, inject, input, signal, OnInit, OnDestroy } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { bluetooth, key } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { deviceIDToMacID } from '../core/utils/devices';
import { BLEService } from '../core/locks/ble.service';
import { LockErrorRecord } from '../core/model/lock';
import { TimedAttempt, timedAttempts } from '../core/pages/timed-attempt';
import { ActionButton } from '../ui/action-button';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupIcon } from '../ui/setup/setup-icon';
import { SetupStep } from '../ui/setup/setup-step';
import { SetupView } from '../ui/setup/setup-view';
import { NewDevice } from './new-device';

/** Progress in percent by phase. */
const progress = { connecting: 20, configMode: 45, readingSecret: 70, done: 100, failed: -100 };
/** Deadlines from the start of an attempt, by phase. */
const timeoutsMs = { connecting: 10_000, configMode: 30_000, readingSecret: 45_000 };

/** Reads a new device's secret over Bluetooth. */
@Component({
  selector: 'page-config-ble',
  imports: [ActionButton, SetupFrame, SetupIcon, SetupView, TranslatePipe],
  template: `
    @let current = phase();
    <ui-setup-frame
      [step]="step"
      [title]="'ConfigBlePage.title' | translate"
      [progress]="progress()"
      [nextLabel]="'common.next' | translate"
      [canContinue]="current === 'configMode' || current === 'done'"
      (next)="current === 'done' ? goToCreatePage() : confirmConfigMode()"
    >
      @switch (current) {
        @case ('connecting') {
          <ui-setup-view [heading]="'ConfigBlePage.connecting' | translate">
            <ui-setup-icon drawing [icon]="icons.bluetooth" />
          </ui-setup-view>
        }
        @case ('configMode') {
          <ui-setup-view
            [heading]="'ConfigBlePage.getIntoConfigMode' | translate"
            [text]="'ConfigBlePage.getIntoConfigModeDesc' | translate"
          >
            <img
              drawing
              class="drawing"
              src="assets/img/setup/knob.svg"
              width="280"
              height="144"
              alt=""
            />
          </ui-setup-view>
        }
        @case ('readingSecret') {
          <ui-setup-view [heading]="'ConfigBlePage.configuringDeviceSecurely' | translate">
            <ui-setup-icon drawing [icon]="icons.key" />
          </ui-setup-view>
        }
        @case ('done') {
          <ui-setup-view
            illustration="done"
            [heading]="'ConfigBlePage.done' | translate"
            [text]="'ConfigBlePage.goNext' | translate"
          />
        }
        @case ('failed') {
          @let failure = err_obj();
          <ui-setup-view
            illustration="failed"
            [heading]="failure.head"
            [text]="failure.message"
            [errorCode]="failure.code"
          >
            <ui-action-button [label]="'common.retry' | translate" (click)="startProcess()" />
          </ui-setup-view>
        }
      }
    </ui-setup-frame>
  `,
  styles: `
    ui-action-button {
      margin-top: var(--space-8);
    }
  `,
})
export class ConfigBlePage implements OnInit, OnDestroy {
  readonly new_device = input.required<NewDevice>();
  /** Makes the device return its secret. */
  readonly cs_command = input.required<string>();
  protected readonly step = new SetupStep();
  protected readonly icons = { bluetooth, key };
  protected readonly phase = signal<keyof typeof progress>('connecting');
  protected readonly progress = computed(() => progress[this.phase()]);
  protected readonly err_obj = signal<LockErrorRecord>({ head: '', message: '', code: '' });
  private readonly ble = inject(BLEService);
  private readonly say = inject(Say);
  private readonly startAttempt = timedAttempts();
  private attempt: TimedAttempt | undefined;
  private mac_id = '';
  private cs = '';

  ngOnInit() {
    this.startProcess();
  }

  ngOnDestroy() {
    this.end();
  }

  /** Results of earlier attempts are ignored. */
  protected startProcess() {
    // A double tap on "Retry" would break the new connection.
    if (this.attempt?.isCurrent()) return;
    const { ifCurrent } = (this.attempt = this.startAttempt());
    this.phase.set('connecting');
    this.ble.requireBluetooth().then(
      ifCurrent(() => this.connect()),
      ifCurrent(this.fail),
    );
  }

  /** The deadlines start only now: users may need time to enable Bluetooth. */
  private connect() {
    const attempt = (this.attempt = this.startAttempt());
    this.setTimeoutFor('connecting', 'ET001', 'ConfigBlePage.bluetoothNearbyErr');
    this.setTimeoutFor('configMode', 'ET022', 'ConfigBlePage.sessionExpired');
    this.setTimeoutFor('readingSecret', 'ET001', 'ConfigBlePage.bluetoothNearbyErr');
    const onConnected = attempt.ifCurrent(({ mac_id }: { mac_id: string }) => {
      this.mac_id = mac_id;
      this.phase.set('configMode');
    });
    const mac = deviceIDToMacID(this.new_device().device);
    this.ble.establishConnection(mac).then(onConnected, attempt.ifCurrent(this.fail));
  }

  /** The user confirms that the device is in configuration mode. */
  protected confirmConfigMode() {
    const { attempt } = this;
    if (this.phase() !== 'configMode' || !attempt) return;
    this.phase.set('readingSecret');
    const onSecret = attempt.ifCurrent((cs: string) => {
      this.cs = cs;
      this.phase.set('done');
      this.end();
    });
    this.ble.getCS(this.mac_id, this.cs_command()).then(onSecret, attempt.ifCurrent(this.fail));
  }

  protected async goToCreatePage() {
    const { Createsboard2Page } = await import('./createsboard2.modal');
    await this.step.openNext(Createsboard2Page, {
      devices: [{ ...this.new_device(), cs: this.cs }],
      flash_mode: false,
      can_go_back: false,
    });
  }

  private setTimeoutFor(phase: keyof typeof timeoutsMs, code: string, message: string) {
    this.attempt?.after(timeoutsMs[phase], () => {
      if (this.phase() !== phase) return;
      const { translate } = this.say;
      this.fail({ head: translate('ConfigBlePage.tooLong'), message: translate(message), code });
    });
  }

  private readonly fail = (failure: LockErrorRecord) => {
    this.end();
    this.err_obj.set(failure);
    this.phase.set('failed');
  };

  private end() {
    this.attempt?.end();
    void this.ble.release();
  }
}
