/*
 * Draws a rating of up to 1000 as five star icons: starsOf rounds it to halves, and icons picks a
 * full, half or empty star for each position.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { star, starHalf, starOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';

/** Converts a rating of up to 1000 to stars, in steps of a half. */
export function starsOf(rating: number): number {
  // A star counts as full from 60 below its multiple of 200: 740 gives 4, but 739 gives 3.
  const full = Math.floor((rating + 60) / 200);
  // Whatever exceeds the full stars adds a half: 610 gives 3.5, while 600 stays at 3 and 750,
  // rounded up, at 4.
  return Math.min(5, rating > 200 * full ? full + 0.5 : full);
}

/** Shows a rating as five stars. */
@Component({
  selector: 'guide-rating',
  imports: [IonIcon],
  host: {
    role: 'img',
    '[attr.aria-label]': 'say.translate("ProgramDetailsPage.stars", { count: stars() })',
  },
  template: `
    @for (icon of icons(); track $index) {
      <ion-icon aria-hidden="true" [icon]="icon" />
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: 3px;
      font-size: 20px;
    }
  `,
})
export class Rating {
  /** 0 to 1000. */
  readonly rating = input.required<number>();
  protected readonly say = inject(Say);
  protected readonly stars = computed(() => starsOf(this.rating()));
  protected readonly icons = computed(() =>
    [1, 2, 3, 4, 5].map((position) => {
      // With 3.5 stars, positions 1 to 3 are full, 4 is half and 5 is empty.
      if (position <= this.stars()) return star;
      return position - 0.5 === this.stars() ? starHalf : starOutline;
    }),
  );
}
