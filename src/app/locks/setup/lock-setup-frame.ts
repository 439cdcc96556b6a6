/*
 * Renders the current phase of a `LockSetup` within the general setup frame. The phase selects the
 * content, and the `phases` table gives the progress and the label of the bottom button; phases
 * without a case of their own, such as "instructions" and "network", show what the page projects.
 * Tapping a device or the bottom button is reported to the page, which decides what follows,
 * except that the button closes the setup in "done". Back, cancel and retry call the setup
 * directly, and the name field writes straight to its alias.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { bluetooth, lockClosed, search } from 'ionicons/icons';
import { macIDToDeviceId } from '../../core/utils/devices';
import { ActionButton } from '../../ui/action-button';
import { Field } from '../../ui/field';
import { Row } from '../../ui/row';
import { SetupFrame } from '../../ui/setup/setup-frame';
import { SetupIcon } from '../../ui/setup/setup-icon';
import { SetupView } from '../../ui/setup/setup-view';
import { LockSetup, NearbyDevice, SetupPhase } from './lock-setup';

/** Progress in percent and label of the bottom button, by phase. */
const phases: Record<SetupPhase, [progress: number, nextLabel?: string]> = {
  bluetooth: [5],
  instructions: [15, 'common.next'],
  scanning: [25],
  nothing: [-100],
  network: [40, 'common.next'],
  name: [60, 'common.next'],
  configuring: [80],
  done: [100, 'LockSetup.done2'],
  failed: [-100],
};

/** Displays a `LockSetup`. Phases that only one kind of device has are projected. */
@Component({
  selector: 'locks-setup-frame',
  imports: [ActionButton, Field, IonList, Row, SetupFrame, SetupIcon, SetupView, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    @let setup = lockSetup();
    @let phase = setup.phase();
    <ui-setup-frame
      [step]="setup.step"
      [title]="'LockSetup.title' | translate"
      [progress]="phases[phase][0]"
      [back]="!!setup.backTarget() && setup.goBack"
      [cancel]="cancelAction()"
      [nextLabel]="nextLabel() && (nextLabel() | translate)"
      [canContinue]="canContinue()"
      (next)="phase === 'done' ? setup.leave() : next.emit()"
    >
      @switch (phase) {
        @case ('bluetooth') {
          <ui-setup-view [heading]="'LockSetup.waitingForBluetooth' | translate">
            <ui-setup-icon drawing [icon]="icons.bluetooth" />
          </ui-setup-view>
        }
        @case ('scanning') {
          @if (setup.foundDevices().length) {
            <h2>{{ 'LockSetup.foundDevices' | translate }}</h2>
            <ion-list>
              @for (device of setup.foundDevices(); track device.address) {
                <ui-row
                  opens="page"
                  [label]="device.name"
                  [value]="toDeviceId(device)"
                  (click)="selected.emit(device)"
                />
              }
            </ion-list>
          } @else {
            <ui-setup-view
              [heading]="'LockSetup.scanningNearBy' | translate"
              [text]="'LockSetup.tapAnyButton' | translate"
            >
              <ui-setup-icon drawing [icon]="icons.search" />
            </ui-setup-view>
          }
        }
        @case ('nothing') {
          <ui-setup-view
            illustration="failed"
            [heading]="'LockSetup.noNearbyDevices' | translate"
            [text]="'LockSetup.tryScanningAgain' | translate"
          >
            @if (notFoundHint(); as text) {
              <p class="quiet">{{ text }}</p>
            }
            <ui-action-button [label]="'LockSetup.tryAgain' | translate" (click)="setup.start()" />
          </ui-setup-view>
        }
        @case ('name') {
          <h2>{{ 'LockSetup.nameTheDevice' | translate }}</h2>
          <ion-list>
            <ui-field
              autocapitalize="words"
              enterKeyHint="done"
              [label]="'LockSetup.deviceName' | translate"
              [(value)]="setup.alias"
            />
          </ion-list>
          @if (note(); as text) {
            <p class="quiet">{{ text }}</p>
          }
        }
        @case ('configuring') {
          <ui-setup-view [heading]="'LockSetup.configuringDevice' | translate">
            <ui-setup-icon drawing [icon]="icons.lockClosed" />
          </ui-setup-view>
        }
        @case ('done') {
          <ui-setup-view
            illustration="done"
            [heading]="'LockSetup.done' | translate"
            [text]="note()"
          />
        }
        @case ('failed') {
          @let failure = setup.failure()!;
          <ui-setup-view
            illustration="failed"
            [heading]="failure.head"
            [text]="failure.message"
            [errorCode]="failure.code"
          >
            <div class="button-pair">
              <ui-action-button
                [kind]="failure.retry ? 'secondary' : 'primary'"
                [label]="'LockSetup.goBack' | translate"
                (click)="setup.leave()"
              />
              @if (failure.retry; as retry) {
                <ui-action-button [label]="'common.retry' | translate" (click)="retry()" />
              }
            </div>
          </ui-setup-view>
        }
        @default {
          <ng-content />
        }
      }
    </ui-setup-frame>
  `,
  styles: `
    h2 {
      margin: var(--space-6) 0 var(--space-4);
      font: var(--type-page);
      text-align: center;
    }
    .button-pair,
    ui-setup-view > ui-action-button {
      margin-top: var(--space-6);
    }
  `,
})
export class LockSetupFrame<Found extends NearbyDevice> {
  /**
   * Created by the page, because its constructor injects services and starts the preparation at
   * once. The frame only displays it and calls its actions.
   */
  readonly lockSetup = input.required<LockSetup<Found>>();
  /**
   * Applies to the bottom button in every phase, "done" included, so a page whose condition
   * concerns one phase should make it depend on that phase.
   */
  readonly canContinue = input(true);
  /** What the device will lack, shown before and after its setup. */
  readonly note = input('');
  /** Why no device may have been found. */
  readonly notFoundHint = input('');
  /**
   * Emits the very object from `foundDevices`, so extra fields, such as the `lockData` of a lock
   * with an interrupted registration, reach the page.
   */
  readonly selected = output<Found>();
  readonly next = output();
  protected readonly icons = { bluetooth, lockClosed, search };
  /**
   * Templates can only reach members of the class, so the constant is repeated here.
   */
  protected readonly phases = phases;
  /**
   * Phases without a label give an empty string, which the template passes on without translating
   * it: "name" gives "common.next", "configuring" gives "".
   */
  protected readonly nextLabel = computed(() => phases[this.lockSetup().phase()][1] ?? '');
  /** Returns to the device list if the user came from there. */
  protected readonly cancelAction = computed(() => {
    const setup = this.lockSetup();
    // With the targets of `AddTongTongPage`, cancelling in "name" returns to "scanning" without a
    // question, and the devices found so far are still listed because `goBack` only sets the
    // phase. In "scanning" the target is "out", so cancelling leaves the setup and asks first. A
    // failure is always left this way, even if its own target is the list. Both actions are arrow
    // functions, so they keep their `this` when handed over as values.
    return setup.backTarget() === 'scanning' && setup.phase() !== 'failed'
      ? setup.goBack
      : setup.leave;
  });
  /**
   * Devices may share a name, so each row also shows the id derived from its address, which helps
   * to tell them apart.
   */
  protected toDeviceId = ({ address }: NearbyDevice) => macIDToDeviceId(address);
}
