/*
 * Draws a button shaped like a programme card. It has no output of its own: a click on the button
 * bubbles to the host element, where ProgrammeRow listens for it.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { arrowRedoOutline } from 'ionicons/icons';

/** The last item of a strip that has more airings than it shows. */
@Component({
  selector: 'guide-more',
  imports: [IonIcon, TranslatePipe],
  template: `
    <button type="button" [class.tall]="tall()">
      <ion-icon aria-hidden="true" [icon]="icon" />
      {{ 'EpgMainPage.viewMore' | translate }}
    </button>
  `,
  styles: `
    button {
      display: grid;
      place-content: center;
      justify-items: center;
      gap: 6px;
      width: 100%;
      aspect-ratio: 108 / 92;
      border-radius: 16px;
      background: var(--item-bg);
      color: var(--text);
      font: var(--type-small);
      font-weight: 600;
    }
    .tall {
      aspect-ratio: 108 / 164;
    }
    ion-icon {
      color: var(--text-quiet);
      font-size: 24px;
    }
  `,
})
export class ViewMore {
  /**
   * Switches the ratio from 108 / 92 to 108 / 164, the same two that the placeholders in
   * ProgrammeRow use.
   */
  readonly tall = input(false);
  protected readonly icon = arrowRedoOutline;
}
