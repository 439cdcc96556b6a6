/*
 * Fills the shared assistant guide with the texts for Google Assistant and projects the numbered
 * linking steps into it. If the brand has a video, it is shown above the steps; without one, the
 * sanitizer is not even injected and no frame is rendered. The address is wrapped because Angular
 * does not accept a plain string as the source of a frame.
 */
import { Component, inject } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { brandNames } from '../core/brand/environment';
import { Sentence } from '../ui/sentence';
import { AssistantGuide } from './assistant-guide';

/** Explains how to link Google Assistant. */
@Component({
  selector: 'page-instructions-google',
  imports: [AssistantGuide, Sentence, TranslatePipe],
  template: `
    <voice-assistant-guide
      [title]="'InstructionsGooglePage.title' | translate"
      [introductionTitle]="'InstructionsGooglePage.integration' | translate"
      [introduction]="'InstructionsGooglePage.automate' | translate"
      [linkingTitle]="'InstructionsGooglePage.linking' | translate"
      [usageTitle]="'InstructionsGooglePage.usage' | translate"
      [examples]="examples"
    >
      @if (video) {
        <iframe
          height="290"
          allowfullscreen
          [src]="video"
          [title]="'InstructionsGooglePage.linking' | translate"
        ></iframe>
      }
      <ol>
        <li>{{ 'InstructionsGooglePage.open' | translate }}</li>
        <li>{{ 'InstructionsGooglePage.search' | translate: { skill } }}</li>
        <li><ui-sentence [text]="{ key: 'InstructionsGooglePage.linkAcc' }" /></li>
      </ol>
    </voice-assistant-guide>
  `,
  styleUrl: './steps.scss',
})
export class InstructionsGooglePage {
  /**
   * Inserted into the search step, so that users look for the name of the brand's app.
   */
  protected readonly skill = brandNames().app;
  /** Safe to trust: a constant of the brand. */
  protected readonly video =
    AppConstants.google_homecontrol_video &&
    inject(DomSanitizer).bypassSecurityTrustResourceUrl(AppConstants.google_homecontrol_video);
  /**
   * Pairs of translation keys, shown in this order and translated by the guide. It tracks the
   * pairs by label, so a new entry needs a label of its own.
   */
  protected readonly examples = [
    { label: 'InstructionsGooglePage.sControl', text: 'InstructionsGooglePage.sControlText' },
    { label: 'InstructionsGooglePage.fan', text: 'InstructionsGooglePage.fanText' },
    { label: 'InstructionsGooglePage.scenes', text: 'InstructionsGooglePage.scenesText' },
    { label: 'InstructionsGooglePage.temperature', text: 'InstructionsGooglePage.temperatureText' },
  ];
}
