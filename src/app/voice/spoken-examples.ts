/*
 * Renders the frame shared by the settings modals of the assistants: a header, an icon, the list
 * of commands and two slots for projected content, one above the list and one below it. It also
 * exports the names of the examples, from which each modal builds its own translation keys. The
 * list is tracked by the key itself, so a key should occur only once.
 */
import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { ModalHeader } from '../ui/modal-header';

/** Lists examples of voice commands; an element with the attribute "lead" is shown above them. */
@Component({
  selector: 'voice-spoken-examples',
  imports: [IonContent, IonIcon, ModalHeader, TranslatePipe],
  template: `
    <ui-modal-header [title]="title()" />
    <ion-content class="narrow">
      <ion-icon aria-hidden="true" [icon]="icon()" />
      <ng-content select="[lead]" />
      <ul>
        @for (example of examples(); track example) {
          <li>{{ example | translate }}</li>
        }
      </ul>
      <ng-content />
    </ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-icon {
      display: block;
      margin: var(--space-2) auto var(--space-4);
      padding: 24px;
      border-radius: 50%;
      background: var(--surface-key);
      font-size: 40px;
    }
    ul {
      display: grid;
      gap: var(--space-3);
      margin: var(--space-4) 0;
      padding: var(--space-4);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
      color: var(--text-quiet);
      list-style: none;
    }
  `,
})
export class SpokenExamples {
  /**
   * Shown as it comes, so the caller translates it, unlike the examples.
   */
  readonly title = input('');
  /**
   * Hidden from screen readers, so it must not carry anything the title does not say.
   */
  readonly icon = input.required<string>();
  /** Translation keys. */
  readonly examples = input.required<string[]>();
}

/** Examples in display order; each assistant's page has its own texts for them. */
export const exampleKeys = [
  'lightOn',
  'party',
  'turnAcOff',
  'changeChannel',
  'increaseVol',
  'changeChannelGemini',
  'changeChannelSports',
] as const;
