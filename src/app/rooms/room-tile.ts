/*
 * Draws one room as a tile whose ring, counts, labels and lock are computed from the LiveRoom
 * passed in, so it keeps no state of its own. Taps change nothing here: they leave as outputs, and
 * the parent turns them into navigation or commands, whose effect comes back through the room's
 * signals. Reachability and the lock decide how the numbers are presented. The ring has two jobs:
 * it opens an unlocked room, but on a locked one it asks for the unlock.
 */
import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { RoundProgressComponent } from '../ui/round-progress';
import { LiveRoom } from './live-room';

/** A room: how many of its switches are on, its lock, and a button that turns everything off. */
@Component({
  selector: 'rooms-room-tile',
  imports: [RoundProgressComponent, TranslatePipe],
  template: `
    <article
      class="tile"
      role="group"
      [attr.aria-label]="name()"
      [class.lit]="isReachable() && onCount()"
    >
      <header>
        <span class="name">
          @if (!isLocked()) {
            <i class="dot" [class.absent]="!isReachable()"></i>
          }
          <span>{{ name() }}</span>
        </span>
        @if (!isLocked()) {
          <button
            type="button"
            [attr.aria-label]="'RoomsPage.lockRoomNamed' | translate: { room: name() }"
            (click)="lockToggled.emit(true)"
          >
            <i class="open glyph"></i>
          </button>
        }
      </header>
      <div>
        <button
          type="button"
          class="ring"
          [class.turned]="isLocked()"
          [attr.aria-label]="
            stateLabel() | translate: { room: name(), on: onCount(), total: switchCount() }
          "
          (click)="isLocked() ? lockToggled.emit(false) : opened.emit()"
        >
          <span class="dial">
            <span class="face">
              <round-progress
                aria-hidden="true"
                [responsive]="true"
                [rounded]="true"
                color="var(--accent, var(--orange))"
                strokeColor="var(--body-bg)"
                disableGradient="true"
                [current]="isReachable() ? onCount() : 0"
                [max]="switchCount()"
                [stroke]="20"
                [on]="true"
              />
              @if (isReachable()) {
                <b>{{ onCount() }}</b>
              } @else {
                <b>-</b>
              }
            </span>
            <span class="back face"><i class="closed glyph"></i></span>
            @if (isWaiting()) {
              <i class="turning-arc"></i>
            }
          </span>
        </button>
        <p aria-hidden="true">
          <span><i class="dot"></i> {{ switchCount() }}</span>
          @if (switchCount() > onCount()) {
            <span><i class="off dot"></i> {{ switchCount() - onCount() }}</span>
          }
        </p>
        <button
          type="button"
          class="disc"
          [class.idle]="!onCount()"
          [attr.aria-label]="'RoomsPage.switchOffRoom' | translate: { room: name() }"
          (click)="turnOffTapped.emit()"
        >
          <i class="power glyph"></i>
        </button>
      </div>
    </article>
  `,
  styles: `
    :host {
      display: grid;
    }
    .tile {
      min-height: 138px;
    }
    .name {
      display: flex;
      align-items: baseline;
      gap: 8px;
    }
    .name .dot {
      --dot: var(--good);
    }
    /* Here the lock stands above the name. */
    @container (max-width: 30ch) {
      .name .dot {
        position: absolute;
        top: 19px;
      }
    }
    div {
      display: grid;
      grid-template: auto auto / minmax(0, 72px) minmax(48px, 1fr);
      justify-items: end;
      align-items: center;
      margin-top: auto;
    }
    .ring {
      grid-row: span 2;
      justify-self: stretch;

      /* A tap anywhere on the tile opens the room; the other buttons lie above. */
      &::after {
        content: '';
        position: absolute;
        inset: 0;
        border-radius: var(--radius-tile);
      }
    }
    button:not(.ring) {
      position: relative;
      z-index: 1;
    }
    .dial {
      position: relative;
      width: 100%;
      aspect-ratio: 1;
      border-radius: 50%;
      color: var(--quiet);

      .lit & {
        color: var(--accent, var(--orange));
      }
    }
    .face {
      position: absolute;
      inset: 0;
      display: grid;
      place-items: center;
      border-radius: 50%;
      transition: scale 0.5s ease-out 0.5s;

      .lit & {
        background: var(--body-bg);
      }
      b {
        position: relative;
        font: var(--type-title);
      }
    }
    round-progress {
      position: absolute;
      inset: 0;
    }
    .back {
      background: var(--body-bg);
      font-size: 28px;
      color: var(--text);
    }
    /* One side disappears before the other appears. A 3D rotation would need a layer for each side. */
    .turned .face:not(.back),
    .ring:not(.turned) .back {
      scale: 0 1;
      transition: scale 0.5s ease-in;
    }
    p {
      display: flex;
      flex-wrap: wrap;
      justify-content: end;
      gap: 0 8px;
      margin: 0 0 8px;
      font: var(--type-small);
    }
    p .dot {
      margin-inline-end: 2px;
      --dot: #f2b632;
    }
    p .off,
    .name .absent {
      box-sizing: border-box;
      border: 2.5px solid var(--danger);
      --dot: var(--body-bg);
    }
    .name .absent {
      border-color: var(--ring-off);
    }
    .tile .disc.idle {
      color: var(--text-disabled);
    }
    /* Not icon components, as one for every room would slow down the first screen. */
    .open {
      --glyph: url("data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 512 512'><path d='M336 112a80 80 0 0 0-160 0v96' fill='none' stroke='black' stroke-width='32' stroke-linecap='round'/><rect width='320' height='272' x='96' y='208' rx='48' fill='none' stroke='black' stroke-width='32' stroke-linecap='round'/></svg>");
    }
    .closed {
      --glyph: url("data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 512 512'><path d='M368 192h-16v-80a96 96 0 1 0-192 0v80h-16a64 64 0 0 0-64 64v176a64 64 0 0 0 64 64h224a64 64 0 0 0 64-64V256a64 64 0 0 0-64-64m-48 0H192v-80a64 64 0 1 1 128 0Z'/></svg>");
    }
    .power {
      --glyph: url("data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 512 512'><path d='M378 108a191 191 0 0 1 70 148c0 106-86 192-192 192S64 362 64 256a192 192 0 0 1 69-148M256 64v192' fill='none' stroke='black' stroke-width='32' stroke-linecap='round'/></svg>");
    }
    @media (prefers-reduced-motion: reduce) {
      .face {
        transition: none !important;
      }
    }
  `,
})
export class RoomTile {
  /**
   * The computed values below all start from this input, so they follow a different LiveRoom being
   * passed in as well as a change of the signals inside the same one. A required input throws when
   * it is read before Angular has set it, so read it in a computed or the template, not in a field
   * initializer.
   */
  readonly room = input.required<LiveRoom>();
  /** Without internet no reports will come, so the tile does not wait for them. */
  readonly isOffline = input(false);

  /**
   * Emitted only while the room is unlocked. On a locked room the same tap emits lockToggled with
   * false instead, so a room has to be unlocked before it can be opened from here.
   */
  readonly opened = output();
  /** True to lock the room, false to unlock it. */
  readonly lockToggled = output<boolean>();
  /**
   * Also emitted when no switch is on: the idle class only changes the colour of the button and
   * does not disable it. It stays available on a locked or unreachable room too, so the receiver
   * has to cope with those cases.
   */
  readonly turnOffTapped = output();

  /**
   * Read through the record signal, so a reloaded record with a new name changes the tile without
   * a new LiveRoom.
   */
  protected readonly name = computed(() => this.room().record().room_name);
  /**
   * The lock is the is_away field of the record; a missing value or 0 counts as unlocked. Locking
   * removes the header's dot and lock button and turns the ring over, which leaves the ring as the
   * way to unlock.
   */
  protected readonly isLocked = computed(() => !!this.room().record().is_away);
  /**
   * The full scale of the ring. With 5 switches of which 2 are on, the ring stands at 2 of 5 and
   * the line beside it shows 5 and 3; the second number is left out when it would be 0.
   */
  protected readonly switchCount = computed(() => this.room().switchCount());
  /**
   * Also used as a condition, where 0 means unlit and idle. It is not cleared for an unreachable
   * room: with a count of 3 the ring is empty and shows a dash, but the power button is still not
   * idle.
   */
  protected readonly onCount = computed(() => this.room().onCount());
  /** A room without devices has nothing to wait for. */
  protected readonly isReachable = computed(
    () => this.room().isReachable() || !this.room().devices().length,
  );
  /**
   * Gives a translation key, not a text. The template translates it with the room name and both
   * counts, as the ring's label for screen readers.
   */
  protected readonly stateLabel = computed(() => {
    // Tested first, so a room that is both locked and unreachable is announced as locked. That
    // matches the ring, where a tap then unlocks.
    if (this.isLocked()) return 'RoomsPage.roomLocked';
    return this.isReachable() ? 'RoomsPage.roomOn' : 'RoomsPage.roomUnreachable';
  });
  /**
   * Shows the turning arc for either of two reasons. A busy room shows it in every state, even
   * locked or offline. Otherwise the tile waits only for an unreachable room that is unlocked
   * while the phone is online; with isOffline set, the same room shows just the dash.
   */
  protected readonly isWaiting = computed(
    () => this.room().busy() || (!this.isReachable() && !this.isLocked() && !this.isOffline()),
  );
}
