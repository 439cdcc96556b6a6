import { Component, input, OnInit, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import { ActionButton } from '../action-button';
import { PageFooter } from '../page-footer';
import { restoreFocusOnViewChange } from '../restore-focus-on-view-change';
import { PageHeader } from '../page-header';
import { SetupStep } from './setup-step';

/**
 * Frame of every setup page: title with step number, "Back" and "Cancel", progress, and the button
 * to continue.
 */
@Component({
  selector: 'ui-setup-frame',
  imports: [
    ActionButton,
    IonButton,
    PageFooter,
    IonContent,
    IonProgressBar,
    PageHeader,
    TranslatePipe,
  ],
  host: { style: 'display: contents' },
  template: `
    <ui-page-header [title]="(showNumber() ? step().number + '. ' : '') + title()" [back]="false">
      @if (back()) {
        <ion-button class="text" (click)="goBack()">{{ 'common.back' | translate }}</ion-button>
      }
      @if (cancel()) {
        <ion-button class="text" (click)="cancelSetup()">{{
          'common.cancel' | translate
        }}</ion-button>
      }
    </ui-page-header>
    @let percent = progress();
    @if (percent !== undefined) {
      <ion-progress-bar
        [class.failed]="percent < 0"
        [value]="(percent < 0 ? -percent : percent) / 100"
        [attr.aria-label]="title()"
      />
    }
    <ion-content class="narrow"><ng-content /></ion-content>
    @if (nextLabel(); as label) {
      <ui-page-footer>
        <ui-action-button
          [label]="label"
          [disabled]="!canContinue()"
          [busy]="busy()"
          (click)="next.emit()"
        />
      </ui-page-footer>
    }
  `,
  styles: `
    ion-content {
      --padding-bottom: var(--space-3);
    }
    ion-progress-bar {
      --background: var(--surface-key);
      --progress-background: var(--text);
      flex: none;

      &.failed {
        --progress-background: var(--danger);
      }
    }
  `,
})
export class SetupFrame implements OnInit {
  readonly step = input.required<SetupStep>();
  readonly title = input('');
  /** Not needed by a setup with a single page. */
  readonly showNumber = input(true);
  /** Replaces what "Back" does, which is to close this page; false hides the button. */
  readonly back = input<boolean | (() => unknown)>(true);
  /** Replaces what "Cancel" does, which is to offer to leave the setup; false hides the button. */
  readonly cancel = input<boolean | (() => unknown)>(true);
  /** In percent; negative after a failure. */
  readonly progress = input<number>();
  /** Label of the button at the bottom; without it there is none. */
  readonly nextLabel = input('');
  readonly canContinue = input(true);
  readonly busy = input(false);
  readonly next = output();

  constructor() {
    restoreFocusOnViewChange();
  }

  ngOnInit() {
    this.step().onBackKey = () => this.back() && this.goBack();
  }

  protected goBack() {
    const back = this.back();
    return typeof back === 'function' ? back() : this.step().back(0);
  }

  protected cancelSetup() {
    const cancel = this.cancel();
    return typeof cancel === 'function' ? cancel() : this.step().confirmExit();
  }
}
