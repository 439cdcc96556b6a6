/*
 * Shows sample commands for Alexa and, below them, two buttons that lead to the page for naming
 * the switches and to the linking instructions. The frame and the list come from the shared
 * examples component; this modal supplies the icon, the translation keys and the projected
 * buttons.
 */
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { logoAmazon } from 'ionicons/icons';
import { brandNames } from '../core/brand/environment';
import { modalCloser } from '../core/dialogs/modal-opener';
import { NavService } from '../core/pages/nav.service';
import { ActionButton } from '../ui/action-button';
import { exampleKeys, SpokenExamples } from './spoken-examples';

/** Lists examples of commands for Alexa, and links to its setup pages. */
@Component({
  selector: 'page-settings-alexa',
  imports: [ActionButton, SpokenExamples, TranslatePipe],
  template: `
    <voice-spoken-examples
      [title]="'SettingsAlexaPage.title' | translate"
      [icon]="icon"
      [examples]="examples"
    >
      <p>
        {{ 'SettingsAlexaPage.control' | translate: { partner } }}
      </p>
      <ui-action-button
        kind="secondary"
        [label]="'SettingsAlexaPage.configure' | translate"
        (click)="goTo('ConfigureAlexaPage')"
      />
      <ui-action-button
        [label]="'SettingsAlexaPage.use' | translate"
        (click)="goTo('InstructionsAlexaPage')"
      />
    </voice-spoken-examples>
  `,
  styles: `
    p {
      margin: var(--space-6) 0 var(--space-4);
      font: var(--type-page);
      text-align: center;
    }
  `,
})
export class SettingsAlexaPage {
  protected readonly icon = logoAmazon;
  /**
   * Gives keys such as SettingsAlexaPage.lightOn, so each entry of exampleKeys needs a translation
   * under this prefix.
   */
  protected readonly examples = exampleKeys.map((example) => `SettingsAlexaPage.${example}`);
  protected readonly partner = brandNames().owner;
  private readonly close = modalCloser();
  private readonly navCtrl = inject(NavService);

  protected async goTo(page: 'ConfigureAlexaPage' | 'InstructionsAlexaPage') {
    // The push waits until the modal has closed, so the new page does not open beneath it.
    await this.close();
    await this.navCtrl.push(page);
  }
}
