/*
 * Fills the shared assistant guide with the texts for Alexa and projects the numbered linking
 * steps into it. The first step is a button that opens the store page if there is an address for
 * it, and plain text otherwise. The brand's app name is inserted into the texts as the name of the
 * skill.
 */
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { brandNames } from '../core/brand/environment';
import { HelpService } from '../core/utils/help.service';
import { Sentence } from '../ui/sentence';
import { AssistantGuide } from './assistant-guide';

/** Explains how to link Alexa. */
@Component({
  selector: 'page-instructions-alexa',
  imports: [AssistantGuide, Sentence, TranslatePipe],
  template: `
    <voice-assistant-guide
      [title]="'InstructionsAlexaPage.title' | translate"
      [introductionTitle]="'InstructionsAlexaPage.integration' | translate: { skill }"
      [introduction]="'InstructionsAlexaPage.automate' | translate"
      [linkingTitle]="'InstructionsAlexaPage.linking' | translate"
      [usageTitle]="'InstructionsAlexaPage.usage' | translate"
      [examples]="examples"
    >
      <ol>
        <li>
          @if (store) {
            <button type="button" class="link" (click)="help.goToAnyUrl(store)">
              {{ 'InstructionsAlexaPage.install' | translate }}
            </button>
          } @else {
            {{ 'InstructionsAlexaPage.install' | translate }}
          }
        </li>
        <li>{{ 'InstructionsAlexaPage.search' | translate: { skill } }}</li>
        <li><ui-sentence [text]="{ key: 'InstructionsAlexaPage.linkAcc' }" /></li>
      </ol>
    </voice-assistant-guide>
  `,
  styleUrl: './steps.scss',
})
export class InstructionsAlexaPage {
  protected readonly help = inject(HelpService);
  protected readonly skill = brandNames().app;
  /**
   * Only the platform value 'ios' selects the iOS address; any other value gets the Android one.
   * The initialiser reads help, which therefore has to be declared above it.
   */
  protected readonly store =
    this.help.getPlatform() === 'ios' ? AppConstants.alexa_app_ios : AppConstants.alexa_app_android;
  /**
   * Pairs of translation keys, shown in this order. The guide translates them itself, so texts
   * must not be passed here.
   */
  protected readonly examples = [
    { label: 'InstructionsAlexaPage.sControl', text: 'InstructionsAlexaPage.sControlText' },
    { label: 'InstructionsAlexaPage.scenes', text: 'InstructionsAlexaPage.scenesText' },
    { label: 'InstructionsAlexaPage.channels', text: 'InstructionsAlexaPage.channelText' },
  ];
}
