/*
 * Shows a hint whose sentences mix plain words with icons, bold text and a tappable word. Each
 * translated sentence is split into tagged pieces when the component is created, and the template
 * chooses an element by the tag of each piece. A tap on a `settings` piece is only emitted, so the
 * parent decides where it leads.
 */
import { Component, inject, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addCircle, settings } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { splitMarkedText } from '../core/language/text-pieces';
import { EmptyState } from '../ui/empty-state';

/** Explains how to add the first switches to a home. */
@Component({
  selector: 'rooms-no-switches',
  imports: [EmptyState, IonIcon, TranslatePipe],
  template: `
    <ui-empty-state [heading]="'RoomsPage.noSwitches' | translate">
      {{ 'RoomsPage.getSwitches' | translate }}
      @for (line of lines; track $index) {
        <br />
        @for (piece of line; track $index) {
          @switch (piece.tag) {
            @case ('settings') {
              <ion-icon aria-hidden="true" [icon]="icons.settings" />
              <button type="button" class="link" (click)="settingsTapped.emit()">
                {{ piece.text }}
              </button>
            }
            @case ('add') {
              <ion-icon aria-hidden="true" [icon]="icons.addCircle" />
            }
            @case ('b') {
              <b>{{ piece.text }}</b>
            }
            @default {
              {{ piece.text }}
            }
          }
        }
      }
    </ui-empty-state>
  `,
  styles: `
    ui-empty-state {
      line-height: 1.6;
    }
    b {
      color: var(--text);
    }
    ion-icon {
      margin-inline-end: 4px;
      vertical-align: -2px;
    }
  `,
})
export class NoSwitches {
  readonly settingsTapped = output();
  protected readonly icons = { addCircle, settings };
  private readonly say = inject(Say);
  /**
   * Field initializers run from top to bottom, so `say` has to stay above this field. The
   * sentences are translated once, here; unlike the texts behind the `translate` pipe, they do not
   * follow a later change of language.
   */
  protected readonly lines = [
    'RoomsPage.goToSettings',
    'RoomsPage.tapOnDevices',
    'RoomsPage.tapOnAdd',
  ].map((text) => splitMarkedText(this.say.translate(text)));
}
