/*
 * Draws one airing as a card and leaves the work to its parent, which learns of taps through two
 * outputs. With a shared `ActiveCard`, the card whose key is stored there shows buttons in place
 * of its poster, so opening one closes the one before. Busy state goes by the airing's id instead,
 * so several cards of one airing show it together. The elapsed bar appears for airings to watch,
 * and an effect keeps the focus inside the card when its buttons change. Helpers for the time
 * limit and the portrait format are exported too.
 */
import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  output,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import {
  ellipsisHorizontal,
  notifications,
  notificationsOffOutline,
  notificationsOutline,
  play,
} from 'ionicons/icons';
import { Airing } from '../../core/model/guide';
import { ActiveCard } from '../set-top-box/active-card';
import { Poster } from './poster';
import { titleOf } from './posters';

/**
 * `AiringAction` is derived from these keys, so a new entry extends the type. `reminded` has an
 * icon and label like the others, but its button is disabled.
 */
const actions = {
  watch: { icon: play, label: 'ProgrammeCard.watch' },
  remind: { icon: notificationsOutline, label: 'ProgrammeCard.remind' },
  forget: { icon: notificationsOffOutline, label: 'ProgrammeCard.forget' },
  reminded: { icon: notifications, label: 'EpgMainPage.reminderSet' },
};
/** What a card offers for its airing; 'reminded' is only a state. */
export type AiringAction = keyof typeof actions;

/** Whether it is too late for an action: at the end for watching, at the start for others. */
export const isTooLateFor = (action: AiringAction) => (airing: Airing) =>
  (action === 'watch' ? airing.endtime : airing.starttime) <= Date.now();

/** Whether posters of this type are in portrait format. Accepts a section's key too. */
export const isTall = (type = '') => ['Movie', 'TV-Series', 'Kids'].includes(type.split('_')[0]!);

/**
 * Shows an airing. With an `ActiveCard`, the first tap replaces the poster by two buttons, for the
 * action and for details; without one it opens the details.
 */
@Component({
  selector: 'guide-card',
  imports: [IonIcon, IonSpinner, Poster, TranslatePipe],
  host: { '[class.tall]': 'tall()', '[class.later]': 'action() !== "watch"' },
  template: `
    @let name = title();
    @let button = actions[action()];
    @let isBusy = activeCard?.isBusy(airing()._id);
    @if (isActive()) {
      <div class="window">
        <button
          type="button"
          [class.next]="['watch', 'remind'].includes(action())"
          [disabled]="action() === 'reminded'"
          (click)="activeCard?.isBusy(airing()._id) || runAction.emit()"
        >
          @if (isBusy) {
            <ion-spinner name="dots" role="img" [attr.aria-label]="button.label | translate" />
          } @else {
            <ion-icon aria-hidden="true" [icon]="button.icon" />
            {{ button.label | translate }}
          }
        </button>
        <button type="button" (click)="showDetails.emit()">
          <ion-icon aria-hidden="true" [icon]="ellipsisHorizontal" />
          {{ 'EpgMainPage.more' | translate }}
        </button>
      </div>
    } @else {
      <button
        type="button"
        class="window"
        [attr.aria-label]="name + ', ' + channel()"
        (click)="activeCard ? activeCard.key.set(key()) : showDetails.emit()"
      >
        <guide-poster [programme]="airing().program" />
        @if (isBusy) {
          <ion-spinner name="dots" />
        }
      </button>
    }
    <i>
      @if (elapsedPercent() !== undefined) {
        <b [style.width.%]="elapsedPercent()"></b>
      }
    </i>
    <p>
      <bdi>{{ name }}</bdi>
    </p>
    <small dir="auto"
      ><ng-content>{{ channel() }}</ng-content></small
    >
  `,
  styles: `
    :host {
      --height: 92;
      display: block;
      min-width: 0;
    }
    :host(.tall) {
      --height: 164;
    }
    .window {
      position: relative;
      display: grid;
      gap: 4px;
      width: 100%;
      aspect-ratio: 108 / var(--height);
      padding: 0;
      border-radius: 16px;
      background: none;
    }
    guide-poster {
      position: absolute;
      inset: 0;
      border-radius: 16px;
    }
    :host(.later) guide-poster {
      opacity: 0.66;
    }
    .window > ion-spinner {
      position: absolute;
      inset-block-end: 8px;
      justify-self: center;
      color: var(--text);
    }
    .window > button {
      display: grid;
      place-content: center;
      justify-items: center;
      gap: 6px;
      min-width: 0;
      min-height: var(--touch);
      padding: 0 4px;
      border-radius: 28px;
      background: var(--surface-key);
      color: var(--text);
      font: var(--type-tiny);
      font-weight: 700;
      text-transform: uppercase;

      &.next {
        background: var(--action);
        color: var(--action-text);
      }
      &:disabled {
        background: none;
        color: var(--text-quiet);
      }
      ion-icon {
        font-size: 20px;
      }
    }
    :host(:not(.tall)) button > ion-icon {
      display: none;
    }
    i {
      display: block;
      overflow: hidden;
      height: 3px;
      margin: 6px 0 8px;
      border-radius: var(--radius-round);
    }
    i:has(b) {
      background: var(--surface-pressed);
    }
    b {
      display: block;
      max-width: 100%;
      height: 100%;
      background: var(--surface-lit);
    }
    /* Truncates names in another script at their own end. */
    bdi,
    small {
      display: block;
      width: fit-content;
      max-width: 100%;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    p {
      margin: 0;
      font: var(--type-small);
      font-weight: 600;
    }
    small {
      color: var(--text-quiet);
      font: var(--type-tiny);
    }
  `,
})
export class ProgrammeCard {
  readonly airing = input.required<Airing>();
  /** Unique on the page: the same airing can have several cards. */
  readonly key = input.required<string>();
  /**
   * Anything but `watch` dims the poster and leaves out the elapsed bar.
   */
  readonly action = input.required<AiringAction>();
  /**
   * Part of the poster button's label for screen readers, and shown below the title unless the
   * parent projects other content.
   */
  readonly channel = input('');
  readonly tall = input(false);
  readonly runAction = output();
  readonly showDetails = output();

  /**
   * Null without a provider; `isActive` then stays false, as undefined never equals a key, and a
   * tap asks for the details.
   */
  protected readonly activeCard = inject(ActiveCard, { optional: true });
  protected readonly actions = actions;
  protected readonly ellipsisHorizontal = ellipsisHorizontal;
  protected readonly title = computed(() => titleOf(this.airing().program));
  protected readonly isActive = computed(() => this.activeCard?.key() === this.key());
  /** Calculated once, when the card is rendered. */
  protected readonly elapsedPercent = computed(() => {
    const { starttime, endtime } = this.airing();
    // Undefined removes the bar, whereas 0 would still draw its empty track.
    if (this.action() !== 'watch') return undefined;
    // For an airing from 1000 to 5000, a clock at 2000 gives 100 * 1000 / 4000 = 25. Before the
    // start the result is raised to 0; beyond the end it exceeds 100, and `max-width` in the
    // styles cuts the bar.
    return Math.max(0, (100 * (Date.now() - starttime)) / (endtime - starttime));
  });

  constructor() {
    // Kept for `afterNextRender`, which the effect calls later, outside the injection context of
    // the constructor.
    const injector = inject(Injector);
    const card = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Takes the first button that is enabled: with `reminded`, that is the one for details.
    // `preventScroll` keeps the page from jumping.
    const focus = () =>
      card.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true });
    // Runs before the card's template is updated, so the old button can still hold the focus; the
    // new one exists only after the render.
    effect(() => {
      // Read only to make the effect depend on it; without this the effect would run once and not
      // again.
      this.isActive();
      // Moves the focus along when the focused button is replaced.
      if (card.contains(document.activeElement)) afterNextRender({ write: focus }, { injector });
    });
  }
}
