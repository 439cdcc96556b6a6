import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { translateLanguageName } from '../../core/language/language-name';
import { TimePipe } from '../../core/language/localized-time';
import { Airing } from '../../core/model/guide';
import { categoryLabel } from './category-label';
import { titleOf } from './posters';
import { Rating } from './rating';
import { ShownAiring } from './shown-airing';

/** Whether any of an airing is today; old notifications tell of those that have long ended. */
export function isToday({ starttime, endtime }: Pick<Airing, 'starttime' | 'endtime'>) {
  const [dayStart, dayEnd] = [0, 24].map((hours) => new Date().setHours(hours, 0, 0, 0));
  return starttime < dayEnd! && endtime > dayStart!;
}

/** What a programme is called and about, and when and where it is shown. */
@Component({
  selector: 'guide-programme-facts',
  imports: [Rating, TimePipe, TranslatePipe],
  template: `
    @let airing = shown().airing;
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
    @if (shown().isRequested) {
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
  readonly shown = input.required<ShownAiring>();
  private readonly say = inject(Say);

  protected readonly title = computed(() => titleOf(this.shown().airing.program));
  protected readonly channel = computed(() => {
    const { channel, number } = this.shown();
    return [channel, number === 'unknown' ? '' : number].filter(Boolean).join(' - ');
  });
  protected readonly isToday = computed(() => isToday(this.shown().airing));
  protected readonly facts = computed(() => {
    const { type, language = '', genre, cast } = this.shown().airing.program;
    const director = cast?.findLast(({ role }) => role === 'Director')?.realname;
    return [
      { label: categoryLabel(type), text: translateLanguageName(language) },
      { label: 'ProgramDetailsPage.runtime', text: this.runtime() },
      { label: 'ProgramDetailsPage.genre', text: categoryLabel(genre) },
      { label: 'ProgramDetailsPage.director', text: director },
    ].flatMap(({ label, text }) => (text ? { label, text } : []));
  });

  private runtime() {
    const { starttime, endtime } = this.shown().airing;
    const totalMinutes = Math.floor((endtime - starttime) / 60_000);
    const [hours, minutes] = [Math.floor(totalMinutes / 60), totalMinutes % 60];
    if (!totalMinutes) return '';
    const text = !hours ? 'minutes' : !minutes ? 'hours' : 'hoursAndMinutes';
    return this.say.translate(`ProgramDetailsPage.${text}`, { hours, minutes });
  }
}
