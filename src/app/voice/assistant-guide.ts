/*
 * Lays out the parts common to the assistant guides: an introduction, the linking steps and the
 * usage examples, under a header that leads back to the settings. The host element is display:
 * contents, so the header and the content take part in the layout of the surrounding page.
 * Examples are tracked by their label, so labels in one list should differ.
 */
import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { PageHeader } from '../ui/page-header';

/** Explains how to link and use a voice assistant; the linking steps are projected content. */
@Component({
  selector: 'voice-assistant-guide',
  imports: [IonContent, PageHeader, TranslatePipe],
  template: `
    <ui-page-header backTo="/app/settings" [title]="title()" />
    <ion-content>
      <h2>{{ introductionTitle() }}</h2>
      <p>{{ introduction() }}</p>
      <h2>{{ linkingTitle() }}</h2>
      <ng-content />
      <h2>{{ usageTitle() }}</h2>
      @for (example of examples(); track example.label) {
        <p>
          <b>{{ example.label | translate }}</b> {{ example.text | translate }}
        </p>
      }
    </ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }
    h2 {
      margin: var(--space-6) 0 var(--space-2);
      font: var(--type-heading);
    }
    h2:first-child {
      margin-top: var(--space-2);
    }
    p {
      margin: 0 0 var(--space-3);
      color: var(--text-quiet);
    }
    b {
      color: var(--text);
    }
  `,
})
export class AssistantGuide {
  /**
   * This and the other text inputs are shown as they come, so the caller translates them first.
   */
  readonly title = input('');
  readonly introductionTitle = input('');
  readonly introduction = input('');
  readonly linkingTitle = input('');
  readonly usageTitle = input('');
  /** Translation keys. */
  readonly examples = input.required<{ label: string; text: string }[]>();
}
