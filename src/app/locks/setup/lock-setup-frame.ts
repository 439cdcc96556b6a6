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
import { LockSetup, Nearby, SetupMoment } from './lock-setup';

/** How far each moment is in per cent, and what the button at its bottom says. */
const moments: Record<SetupMoment, [progress: number, next?: string]> = {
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
    @let setup = of();
    @let at = setup.moment();
    <ui-setup-frame
      [step]="setup.step"
      [title]="'LockSetup.title' | translate"
      [progress]="moments[at][0]"
      [back]="!!setup.back() && setup.goBack"
      [cancel]="cancel()"
      [nextLabel]="next() && (next() | translate)"
      [canContinue]="ready()"
      (next)="at === 'done' ? setup.leave() : goOn.emit()"
    >
      @switch (at) {
        @case ('bluetooth') {
          <ui-setup-view [heading]="'LockSetup.waitingForBluetooth' | translate">
            <ui-setup-sign drawing [icon]="icons.bluetooth" />
          </ui-setup-view>
        }
        @case ('scanning') {
          @if (setup.found().length) {
            <h2>{{ 'LockSetup.foundDevices' | translate }}</h2>
            <ion-list>
              @for (one of setup.found(); track one.address) {
                <ui-row
                  opens="page"
                  [label]="one.name"
                  [value]="idOf(one)"
                  (click)="picked.emit(one)"
                />
              }
            </ion-list>
          } @else {
            <ui-setup-view
              [heading]="'LockSetup.scanningNearBy' | translate"
              [text]="'LockSetup.tapAnyButton' | translate"
            >
              <ui-setup-sign drawing [icon]="icons.search" />
            </ui-setup-view>
          }
        }
        @case ('nothing') {
          <ui-setup-view
            illustration="failed"
            [heading]="'LockSetup.noNearbyDevices' | translate"
            [text]="'LockSetup.tryScanningAgain' | translate"
          >
            @if (unfound(); as text) {
              <p class="quiet">{{ text }}</p>
            }
            <ui-action-button [label]="'LockSetup.tryAgain' | translate" (click)="setup.begin()" />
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
            <ui-setup-sign drawing [icon]="icons.lockClosed" />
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
export class LockSetupFrame<Found extends Nearby> {
  readonly of = input.required<LockSetup<Found>>();
  /** Whether the button at the bottom can be tapped. */
  readonly ready = input(true);
  /** What the device will lack, told before it is set up and afterwards. */
  readonly note = input('');
  /** Why a device may not be found. */
  readonly unfound = input('');
  readonly picked = output<Found>();
  readonly goOn = output();
  protected readonly icons = { bluetooth, lockClosed, search };
  protected readonly moments = moments;
  protected readonly next = computed(() => moments[this.of().moment()][1] ?? '');
  /** From what was chosen too early, "Cancel" leads back to the choice. */
  protected readonly cancel = computed(() => {
    const setup = this.of();
    return setup.back() === 'scanning' && setup.moment() !== 'failed' ? setup.goBack : setup.leave;
  });
  protected idOf = ({ address }: Nearby) => macIDToDeviceId(address);
}
