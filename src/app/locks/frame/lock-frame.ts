/*
 * Switches a lock screen between its form and the views for progress, success and failure, led by
 * the phase of the state it is given. The frame only reads that state: in the form its button
 * emits an event, and the screen using it has to run the action and pass in the next state. After
 * success the button closes the screen; after a failure it calls the state's own retry if there is
 * one, and closes the screen otherwise. The subtitle comes from the injected ShownLock, so the
 * frame needs an injector that provides one.
 */
import { Component, inject, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { lockClosedOutline } from 'ionicons/icons';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { ActionButton } from '../../ui/action-button';
import { PageFooter } from '../../ui/page-footer';
import { restoreFocusOnViewChange } from '../../ui/restore-focus-on-view-change';
import { ModalHeader } from '../../ui/modal-header';
import { SetupIcon } from '../../ui/setup/setup-icon';
import { SetupView } from '../../ui/setup/setup-view';
import { LockActionState } from './lock-action-state';
import { ShownLock } from './shown-lock';

/**
 * Frame of the screens that act on a lock: a form, replaced by progress, success or failure.
 * Projects `drawing` into busy states that show it, and `result` below success.
 */
@Component({
  selector: 'locks-frame',
  imports: [ActionButton, PageFooter, IonContent, ModalHeader, SetupIcon, SetupView, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    <ui-modal-header closeLabel="LockFrame.close" [title]="title()" [subtitle]="lock.name()" />
    @let current = state();
    <ion-content class="narrow">
      @switch (current.phase) {
        @case ('busy') {
          <ui-setup-view [heading]="current.text | translate">
            <div drawing>
              @if (current.showsDrawing) {
                <ng-content select="[drawing]" />
              } @else {
                <ui-setup-icon [icon]="icon()" />
              }
            </div>
          </ui-setup-view>
        }
        @case ('done') {
          <ui-setup-view [heading]="current.text | translate">
            <ui-setup-icon drawing status="done" [icon]="icon()" />
            <ng-content select="[result]" />
          </ui-setup-view>
        }
        @case ('failed') {
          <ui-setup-view
            illustration="lock-failed"
            [heading]="current.failure.head"
            [text]="current.failure.message"
            [errorCode]="current.failure.code"
          />
        }
        @default {
          <div [inert]="saving()"><ng-content /></div>
        }
      }
    </ion-content>
    @switch (current.phase) {
      @case ('failed') {
        <ui-page-footer>
          <ui-action-button
            [label]="current.buttonLabel | translate"
            (click)="current.retry ? current.retry() : close()"
          />
        </ui-page-footer>
      }
      @case ('done') {
        <ui-page-footer
          ><ui-action-button [label]="closeLabel() | translate" (click)="close()"
        /></ui-page-footer>
      }
      @case ('form') {
        @if (nextLabel(); as label) {
          <ui-page-footer>
            <ui-action-button
              [label]="label | translate"
              [disabled]="!canContinue()"
              [busy]="saving()"
              (click)="next.emit()"
            />
          </ui-page-footer>
        }
      }
    }
  `,
})
export class LockFrame {
  readonly title = input.required<string>();
  /**
   * Content projected into the form is created by the parent even while its slot is not rendered,
   * so what the user has entered there survives a change to busy or failed and back.
   */
  readonly state = input<LockActionState>({ phase: 'form' });
  /** Icon for progress and success. */
  readonly icon = input(lockClosedOutline);
  /** Label of the button below the form; empty for none. */
  readonly nextLabel = input('');
  /**
   * False disables the button below the form. It has no effect while the label is empty, as there
   * is no button then.
   */
  readonly canContinue = input(true);
  /**
   * While true, the form stays visible but is inert, taking neither clicks nor focus, and the
   * button shows that it is busy. The phase remains form.
   */
  readonly saving = input(false);
  /** Label of the button that closes the screen after success. */
  readonly closeLabel = input('LockFrame.done');
  /**
   * Emitted by the button below the form, in no other phase.
   */
  readonly next = output();
  protected readonly close = modalCloser();
  /**
   * Its name is a signal, so the subtitle follows when the lock is renamed.
   */
  protected readonly lock = inject(ShownLock);

  constructor() {
    restoreFocusOnViewChange();
  }
}
