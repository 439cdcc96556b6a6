/*
 * Turns an airing into a heading, a channel line, a time line and a table of facts. Computed
 * signals read the details, and the day label also depends on the current time, so it can change
 * while the page stays open. The time line appears only if the details are marked as requested,
 * and facts without a text are dropped before the table is drawn.
 */
import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { translateLanguageName } from '../../core/language/language-name';
import { TimePipe } from '../../core/language/localized-time';
import { currentTime } from '../../core/pages/current-time';
import { Airing } from '../../core/model/guide';
import { categoryLabel } from './category-label';
import { titleOf } from './posters';
import { Rating } from './rating';
import { AiringDetails } from './airing-details';

/** Whether any part of an airing is today. */
export function isToday(
  { starttime, endtime }: Pick<Airing, 'starttime' | 'endtime'>,
  now = Date.now(),
) {
  const dayStart = new Date(now).setHours(0, 0, 0, 0);
  // Hour 24 rolls over to the next local midnight. Adding 24 hours to `dayStart` would miss it on
  // days when the clocks change.
  const dayEnd = new Date(now).setHours(24, 0, 0, 0);
  // Both comparisons are strict, so an airing that ends at 00:00 today or starts at 00:00 tomorrow
  // isn't today. One from 23:00 yesterday to 01:00 is.
  return starttime < dayEnd && endtime > dayStart;
}

/** A programme's title, rating, channel, time and other facts. */
@Component({
  selector: 'guide-programme-facts',
  imports: [Rating, TimePipe, TranslatePipe],
  template: `
    @let airing = details().airing;
    @let program = airing.program;
    <h2>
      {{ title() }}
      @if (program.releaseyear) {
        <span>({{ program.releaseyear }})</span>
      }
    </h2>
    @if (program.mainrating) {
      <guide-rating [rating]="program.mainrating" />
    }
    <p>{{ channel() }}</p>
    @if (details().isRequested) {
      @if (program.mainprogramname && program.name && program.name !== program.mainprogramname) {
        <p>{{ 'ProgramDetailsPage.episode' | translate: { name: program.name } }}</p>
      }
      <p class="when">
        {{
          isToday()
            ? ('ProgramDetailsPage.today' | translate)
            : (airing.starttime | time: 'weekday')
        }}
        | {{ airing.starttime | time: 'time' }} - {{ airing.endtime | time: 'time' }}
      </p>
    }
    <dl>
      @for (fact of facts(); track fact.label) {
        <dt>{{ fact.label | translate }}:</dt>
        <dd>{{ fact.text | translate }}</dd>
      }
    </dl>
  `,
  styles: `
    :host {
      display: block;
      overflow-wrap: anywhere;
    }
    h2 {
      margin: 0 0 var(--space-2);
      font: var(--type-title);
    }
    span {
      color: var(--text-quiet);
    }
    p {
      margin: 0;
    }
    guide-rating {
      margin-bottom: var(--space-3);
    }
    .when {
      margin-top: var(--space-1);
      font-weight: 600;
    }
    dl {
      display: grid;
      grid-template-columns: auto 1fr;
      gap: 10px var(--space-4);
      margin: 20px 0 0;
    }
    dt {
      color: var(--text-quiet);
    }
    dd {
      margin: 0;
    }
  `,
})
export class ProgrammeFacts {
  readonly details = input.required<AiringDetails>();
  private readonly say = inject(Say);

  protected readonly title = computed(() => titleOf(this.details().airing.program));
  protected readonly channel = computed(() => {
    const { channel, number } = this.details();
    // Empty parts are removed before joining, so no stray dash remains: 'One' and '21' give 'One -
    // 21', while 'One' with an unknown number gives 'One'.
    return [channel, number === 'unknown' ? '' : number].filter(Boolean).join(' - ');
  });
  private readonly now = currentTime();
  /**
   * The inner call means the function of this module, not this member, which would need `this`.
   */
  protected readonly isToday = computed(() => isToday(this.details().airing, this.now()));
  protected readonly facts = computed(() => {
    const { type, language = '', genre, cast } = this.details().airing.program;
    // If several directors are listed, the last one is shown.
    const director = cast?.findLast(({ role }) => role === 'Director')?.realname;
    return [
      { label: categoryLabel(type), text: translateLanguageName(language) },
      { label: 'ProgramDetailsPage.runtime', text: this.runtime() },
      { label: 'ProgramDetailsPage.genre', text: categoryLabel(genre) },
      { label: 'ProgramDetailsPage.director', text: director },
    ].flatMap(({ label, text }) => (text ? { label, text } : []));
  });

  private runtime() {
    const { starttime, endtime } = this.details().airing;
    // Times are in milliseconds, and a started minute doesn't count. 90 minutes give 1 hour and 30
    // minutes.
    const totalMinutes = Math.floor((endtime - starttime) / 60_000);
    const hours = Math.floor(totalMinutes / 60);
    const minutes = totalMinutes % 60;
    // An empty text makes `facts` leave out the whole row instead of showing a length of zero.
    if (!totalMinutes) return '';
    // Picks the wording without a zero part: 45 minutes use 'minutes', 120 use 'hours' and 90 use
    // 'hoursAndMinutes'.
    const text = !hours ? 'minutes' : !minutes ? 'hours' : 'hoursAndMinutes';
    return this.say.translate(`ProgramDetailsPage.${text}`, { hours, minutes });
  }
}
