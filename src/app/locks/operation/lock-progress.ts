/*
 * Turns the view held by LockOperationState into a drawing, texts and buttons. A running operation
 * shows only its current phase; once it has ended, a footer adds the way back and whatever
 * follow-ups the view allows. Going back is done directly on the state, while the follow-ups leave
 * as outputs, because the page owns the channels and the settings they need. For 'ready' nothing
 * is drawn, as the page then shows the controls instead.
 */
import { Component, inject, output, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import {
  checkmark,
  keyOutline,
  linkOutline,
  paperPlaneOutline,
  radioOutline,
} from 'ionicons/icons';
import { ActionButton } from '../../ui/action-button';
import { PageFooter } from '../../ui/page-footer';
import { SetupIcon } from '../../ui/setup/setup-icon';
import { SetupView } from '../../ui/setup/setup-view';
import { PadlockDrawing } from './padlock-drawing';
import { LockOperationState, OperationPhase } from './lock-operation-state';

/**
 * Covers only the phases of a running operation. The template looks them up in its default case,
 * where the cases before it have ruled out the other phases; a phase added to OperationPhase needs
 * an entry here to compile.
 */
const phases: Record<OperationPhase, { icon: string; text: string }> = {
  connecting: { icon: radioOutline, text: 'LockLockPage.connecting' },
  session: { icon: linkOutline, text: 'LockLockPage.establisingSession' },
  key: { icon: keyOutline, text: 'LockLockPage.creatingSecureTunnel' },
  command: { icon: paperPlaneOutline, text: 'LockLockPage.sendingCommand' },
};

/** Progress and result of an operation on the lock. */
@Component({
  selector: 'locks-progress',
  imports: [
    ActionButton,
    PadlockDrawing,
    PageFooter,
    IonContent,
    SetupIcon,
    SetupView,
    TranslatePipe,
  ],
  host: { style: 'display: contents' },
  template: `
    @let view = state.view();
    <ion-content class="narrow">
      @switch (view.phase) {
        @case ('ready') {}
        @case ('operated') {
          @if (view.locked === undefined) {
            <ui-setup-view
              [heading]="
                (view.isUnknownLock ? 'LockLockPage.oneOperated' : 'LockLockPage.operated')
                  | translate
              "
            >
              <ui-setup-icon drawing status="done" [icon]="checkmark" />
            </ui-setup-view>
          } @else {
            <ui-setup-view
              [heading]="
                (view.locked ? 'LockLockPage.locked' : 'LockLockPage.unlocked') | translate
              "
              [text]="
                view.battery
                  ? ('LockLockPage.batteryLevel' | translate: { level: view.battery })
                  : ''
              "
            >
              <locks-padlock drawing [locked]="view.locked" />
            </ui-setup-view>
          }
        }
        @case ('configured') {
          <ui-setup-view [heading]="'LockLockPage.configured' | translate">
            <ui-setup-icon drawing status="done" [icon]="checkmark" />
          </ui-setup-view>
        }
        @case ('failed') {
          <ui-setup-view
            illustration="lock-failed"
            [heading]="view.failure.head"
            [text]="view.failure.message"
            [errorCode]="view.failure.code"
          >
          </ui-setup-view>
        }
        @default {
          <ui-setup-view [heading]="phases[view.phase].text | translate">
            <ui-setup-icon drawing [icon]="phases[view.phase].icon" />
          </ui-setup-view>
        }
      }
      @if (view.phase === 'operated' || view.phase === 'failed') {
        @for (note of view.notes; track note) {
          <p role="status">
            <strong>{{ 'LockLockPage.note' | translate }}</strong> {{ note | translate }}
          </p>
        }
      }
    </ion-content>
    @if (view.phase === 'operated' || view.phase === 'configured' || view.phase === 'failed') {
      @let nearby = view.phase === 'failed' ? view.bluetoothRetry : undefined;
      <ui-page-footer>
        @if (view.phase === 'failed' && view.offersRemoteUnlock) {
          <ui-action-button
            kind="secondary"
            [label]="'LockLockPage.enableRemoteUnlock' | translate"
            (click)="openRemoteUnlock.emit()"
          />
        }
        @if (
          canReadLockState() &&
          (view.phase === 'failed' ? view.isResultUnknown : view.phase === 'operated' && view.notes)
        ) {
          <ui-action-button
            kind="secondary"
            [label]="'LockLockPage.askLock' | translate"
            (click)="readLockState.emit()"
          />
        }
        <div class="buttons">
          <ui-action-button
            [kind]="nearby ? 'secondary' : 'primary'"
            [label]="'LockLockPage.goBack' | translate"
            (click)="state.goBack()"
          />
          @if (nearby) {
            <ui-action-button
              [label]="'LockLockPage.tryBluetooth' | translate"
              (click)="tryBluetooth.emit(nearby.locked)"
            />
          }
        </div>
      </ui-page-footer>
    }
  `,
  styles: `
    p {
      margin: var(--space-6) auto 0;
      max-width: 320px;
      text-align: center;
      text-wrap: balance;
    }
    .buttons {
      display: flex;
      gap: var(--gap-tiles);

      > * {
        flex: 1 1 0;
        min-width: 0;
      }
    }
  `,
})
export class LockProgress {
  /** Repeats the gateway's failed command over Bluetooth; true to lock. */
  readonly tryBluetooth = output<boolean>();
  /** Whether the phone can ask the lock itself for its state. */
  readonly canReadLockState = input(false);
  /**
   * Offered if canReadLockState is true and the outcome is in doubt: a failed view must have
   * isResultUnknown, an operated one must have notes. So a plain { phase: 'operated', locked: true
   * } shows no such button, while the same view with the note that another command may follow
   * does.
   */
  readonly readLockState = output();
  /**
   * Offered only by a failed view with offersRemoteUnlock; the page then opens the 'remoteUnlock'
   * settings.
   */
  readonly openRemoteUnlock = output();
  protected readonly checkmark = checkmark;
  /**
   * Repeated on the class, since the template cannot see the module's constants.
   */
  protected readonly phases = phases;
  /**
   * In an operated view, locked is compared with undefined because false is a known state: it
   * draws the open padlock, whereas undefined gets a mere check mark. Likewise bluetoothRetry is
   * an object, so that { locked: false } still counts as present and offers to repeat an unlock.
   * The state drops that offer 60 s after the operation's end, and the button for going back then
   * becomes the primary one. Headings of failures arrive translated, but notes are keys.
   */
  protected readonly state = inject(LockOperationState);
}
