/*
 * Shows a translated heading and translated lines in which marked pieces become elements. Each
 * line is split after translation: pieces tagged 'b' turn bold, 'heart' becomes an icon, and other
 * pieces stay plain text.
 */
import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { heartOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { splitMarkedText } from '../../core/language/text-pieces';
import { EmptyState } from '../../ui/empty-state';

/** Explains how to add favourites, in place of an empty list. The inputs are dictionary keys. */
@Component({
  selector: 'guide-favourites-hint',
  imports: [EmptyState, IonIcon, TranslatePipe],
  template: `
    <ui-empty-state [heading]="heading() | translate">
      <ul>
        @for (line of lines(); track line) {
          <li>
            @for (piece of splitMarkedText(say.translate(line)); track $index) {
              @switch (piece.tag) {
                @case ('b') {
                  <b>{{ piece.text }}</b>
                }
                @case ('heart') {
                  <ion-icon aria-hidden="true" [icon]="heartOutline" />
                }
                @default {
                  {{ piece.text }}
                }
              }
            }
          </li>
        }
      </ul>
    </ui-empty-state>
  `,
  styles: `
    ul {
      display: inline-block;
      margin: 0;
      padding-inline-start: 1.2em;
      text-align: start;
    }
    /* The first line introduces the others, which are steps. */
    li:first-child {
      margin: var(--space-2) 0 var(--space-2) -1.2em;
      list-style: none;
      text-align: center;
    }
    b {
      color: var(--text);
    }
    ion-icon {
      vertical-align: -2px;
    }
  `,
})
export class FavouritesHint {
  readonly heading = input.required<string>();
  /**
   * The order counts, since the first line is styled differently from the rest. The keys also
   * identify the rows in the template's loop, so a key should occur only once.
   */
  readonly lines = input.required<readonly string[]>();
  /**
   * Lines are translated through this service and not the pipe, because the template hands the
   * finished text to splitMarkedText.
   */
  protected readonly say = inject(Say);
  /**
   * Templates reach only members of their class, so the imported function and the icon are exposed
   * as fields.
   */
  protected readonly splitMarkedText = splitMarkedText;
  protected readonly heartOutline = heartOutline;
}
