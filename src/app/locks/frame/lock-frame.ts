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
 * What every screen for a deed on a lock has around its form: title and "Close", and in the form's
 * place what happens, that it is done, or why it failed. An element with the attribute "drawing" shows
 * moments that are `drawn`, one with "result" stands under what is done.
 */
@Component({
  selector: 'locks-frame',
  imports: [ActionButton, PageFooter, IonContent, ModalHeader, SetupIcon, SetupView, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    <ui-modal-header closeLabel="LockFrame.close" [title]="title()" [subtitle]="lock.name()" />
    @let now = state();
    <ion-content class="narrow">
      @switch (now.phase) {
        @case ('busy') {
          <ui-setup-view [heading]="now.text | translate">
            <div drawing>
              @if (now.showsDrawing) {
                <ng-content select="[drawing]" />
              } @else {
                <ui-setup-icon [icon]="icon()" />
              }
            </div>
          </ui-setup-view>
        }
        @case ('done') {
          <ui-setup-view [heading]="now.text | translate">
            <ui-setup-icon drawing status="done" [icon]="icon()" />
            <ng-content select="[result]" />
          </ui-setup-view>
        }
        @case ('failed') {
          <ui-setup-view
            illustration="lock-failed"
            [heading]="now.failure.head"
            [text]="now.failure.message"
            [errorCode]="now.failure.code"
          />
        }
        @default {
          <div [inert]="saving()"><ng-content /></div>
        }
      }
    </ion-content>
    @switch (now.phase) {
      @case ('failed') {
        <ui-page-footer>
          <ui-action-button
            [label]="now.buttonLabel | translate"
            (click)="now.retry ? now.retry() : close()"
          />
        </ui-page-footer>
      }
      @case ('done') {
        <ui-page-footer><ui-action-button [label]="closeLabel() | translate" (click)="close()" /></ui-page-footer>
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
  readonly state = input<LockActionState>({ phase: 'form' });
  /** An icon of ionicons for what happens. */
  readonly icon = input(lockClosedOutline);
  /** What the button under the form says; none without it. */
  readonly nextLabel = input('');
  readonly canContinue = input(true);
  readonly saving = input(false);
  /** What the button says that closes the screen when all is done. */
  readonly closeLabel = input('LockFrame.done');
  readonly next = output();
  protected readonly close = modalCloser();
  protected readonly lock = inject(ShownLock);

  constructor() {
    restoreFocusOnViewChange();
  }
}
