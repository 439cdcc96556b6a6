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

/** How far each moment is in per cent, and what the button at its bottom says. */
const phases: Record<SetupPhase, [progress: number, next?: string]> = {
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

/** Shows a `LockSetup`; what only one kind of device needs stands in it. */
@Component({
  selector: 'locks-setup-frame',
  imports: [ActionButton, Field, IonList, Row, SetupFrame, SetupIcon, SetupView, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    @let setup = lockSetup();
    @let at = setup.phase();
    <ui-setup-frame
      [step]="setup.step"
      [title]="'LockSetup.title' | translate"
      [progress]="phases[at][0]"
      [back]="!!setup.backTarget() && setup.goBack"
      [cancel]="cancelAction()"
      [nextLabel]="nextLabel() && (nextLabel() | translate)"
      [canContinue]="canContinue()"
      (next)="at === 'done' ? setup.leave() : next.emit()"
    >
      @switch (at) {
        @case ('bluetooth') {
          <ui-setup-view [heading]="'LockSetup.waitingForBluetooth' | translate">
            <ui-setup-icon drawing [icon]="icons.bluetooth" />
          </ui-setup-view>
        }
        @case ('scanning') {
          @if (setup.foundDevices().length) {
            <h2>{{ 'LockSetup.foundDevices' | translate }}</h2>
            <ion-list>
              @for (one of setup.foundDevices(); track one.address) {
                <ui-row
                  opens="page"
                  [label]="one.name"
                  [value]="toDeviceId(one)"
                  (click)="selected.emit(one)"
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
                [kind]="failure.retry ? 'other' : 'main'"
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
  readonly lockSetup = input.required<LockSetup<Found>>();
  /** Whether the button at the bottom can be tapped. */
  readonly canContinue = input(true);
  /** What the device will lack, told before it is set up and afterwards. */
  readonly note = input('');
  /** Why a device may not be found. */
  readonly notFoundHint = input('');
  readonly selected = output<Found>();
  readonly next = output();
  protected readonly icons = { bluetooth, lockClosed, search };
  protected readonly phases = phases;
  protected readonly nextLabel = computed(() => phases[this.lockSetup().phase()][1] ?? '');
  /** From what was chosen too early, "Cancel" leads back to the choice. */
  protected readonly cancelAction = computed(() => {
    const setup = this.lockSetup();
    return setup.backTarget() === 'scanning' && setup.phase() !== 'failed'
      ? setup.goBack
      : setup.leave;
  });
  protected toDeviceId = ({ address }: NearbyDevice) => macIDToDeviceId(address);
}
