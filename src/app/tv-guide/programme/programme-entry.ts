/*
 * Shows one programme as a row with its poster, title, language and categories, and leaves all
 * reactions to the parent. A click on the row emits one event and a click on the heart another;
 * nothing is changed here, so a removed favourite stays visible until the parent drops it from its
 * list.
 */
import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronForward, heart } from 'ionicons/icons';
import { translateLanguageName } from '../../core/language/language-name';
import { Programme } from '../../core/model/guide';
import { categoryLabel } from './category-label';
import { Poster } from './poster';
import { titleOf } from './posters';

/** A programme in a list. For favourites, the heart button removes it. */
@Component({
  selector: 'guide-programme-entry',
  imports: [IonIcon, Poster, TranslatePipe],
  template: `
    @let details = programme();
    @let name = titleOf(details);
    <button type="button" class="about" (click)="showDetails.emit()">
      <guide-poster [programme]="details" />
      <span>
        <b dir="auto">{{ name }}</b>
        <small dir="auto"
          >{{ translateLanguageName(details.language ?? '') }} |
          {{ categoryLabel(details.type) | translate }}</small
        >
        <small dir="auto">{{ categoryLabel(details.genre) | translate }}</small>
      </span>
      @if (!isFavourite()) {
        <ion-icon aria-hidden="true" [flipRtl]="true" [icon]="icons.chevronForward" />
      }
    </button>
    @if (isFavourite()) {
      <button
        type="button"
        class="key"
        aria-pressed="true"
        [attr.aria-label]="'ChannelEntry.favourite' | translate: { name }"
        (click)="removeFavourite.emit()"
      >
        <ion-icon aria-hidden="true" [icon]="icons.heart" />
      </button>
    }
  `,
  styleUrl: './entry.scss',
  styles: `
    guide-poster {
      height: 76px;
    }
    .about > ion-icon {
      font-size: 20px;
      color: var(--text-quiet);
    }
  `,
})
export class ProgrammeEntry {
  readonly programme = input.required<Programme>();
  /**
   * Swaps the arrow at the end of the row for the heart. The heart is a sibling of the row's
   * button, not a child, so a click on it doesn't also emit `showDetails`.
   */
  readonly isFavourite = input(false);
  readonly showDetails = output();
  readonly removeFavourite = output();

  /**
   * Angular templates can't see a module's imports, so the icons and helper functions that the
   * template uses are repeated as members.
   */
  protected readonly icons = { chevronForward, heart };
  protected readonly translateLanguageName = translateLanguageName;
  protected readonly titleOf = titleOf;
  protected readonly categoryLabel = categoryLabel;
}
