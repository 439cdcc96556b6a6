/*
 * Shows sample commands for Google Assistant and a button that leads to the linking instructions.
 * The paragraph has the attribute lead and is therefore projected above the examples, whereas the
 * button, without it, lands below them.
 */
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { logoGoogle } from 'ionicons/icons';
import { brandNames } from '../core/brand/environment';
import { modalCloser } from '../core/dialogs/modal-opener';
import { NavService } from '../core/pages/nav.service';
import { ActionButton } from '../ui/action-button';
import { exampleKeys, SpokenExamples } from './spoken-examples';

/** Lists examples of commands for Google Assistant. */
@Component({
  selector: 'page-settings-google',
  imports: [ActionButton, SpokenExamples, TranslatePipe],
  template: `
    <voice-spoken-examples
      [title]="'SettingsGooglePage.title' | translate"
      [icon]="icon"
      [examples]="examples"
    >
      <p lead>
        {{ 'SettingsGooglePage.control' | translate: { partner } }}
      </p>
      <ui-action-button [label]="'SettingsGooglePage.use' | translate" (click)="goToUse()" />
    </voice-spoken-examples>
  `,
  styles: `
    p {
      margin: 0;
      font: var(--type-page);
      text-align: center;
    }
  `,
})
export class SettingsGooglePage {
  protected readonly icon = logoGoogle;
  /**
   * Gives keys such as SettingsGooglePage.party, so each entry of exampleKeys needs a translation
   * under this prefix.
   */
  protected readonly examples = exampleKeys.map((example) => `SettingsGooglePage.${example}`);
  protected readonly partner = brandNames().owner;
  private readonly close = modalCloser();
  private readonly navCtrl = inject(NavService);

  protected async goToUse() {
    // Closing comes first and is awaited, so the instructions do not open beneath the modal.
    await this.close();
    await this.navCtrl.push('InstructionsGooglePage');
  }
}
