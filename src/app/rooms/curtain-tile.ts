/*
 * Shows one curtain and turns the user's taps into events without sending commands itself. The
 * stop button is there for every curtain; below it stands either a slider or a pair of buttons to
 * open and close, depending on the device's configuration. The parent has to handle `moved` and
 * `schedulesTapped`, and new states come back through the signals of the `curtain` input.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { close, pause, play, timeOutline } from 'ionicons/icons';
import { LiveDevice } from '../core/devices/live-device';
import { CurtainMove } from '../core/devices/switch-command';
import { LevelSlider } from '../ui/level-slider';
import { ReachabilitySign } from '../ui/reachability-sign';

/** A curtain with a stop button, and a slider if its motor knows the position. */
@Component({
  selector: 'room-curtain-tile',
  imports: [IonIcon, LevelSlider, ReachabilitySign, TranslatePipe],
  template: `
    <article class="tile" role="group" [attr.aria-label]="curtain().listed().name">
      <header>
        <span class="name">
          {{ curtain().listed().name }}
          <ui-reachability-sign [reachability]="reachability()" />
        </span>
        <button
          type="button"
          [attr.aria-label]="
            'SwitchesInRoomPage.schedules' | translate: { name: curtain().listed().name }
          "
          (click)="schedulesTapped.emit()"
        >
          <ion-icon aria-hidden="true" [icon]="icons.timeOutline" />
        </button>
      </header>
      <button
        type="button"
        class="disc stop"
        [attr.aria-label]="'SwitchesInRoomPage.stop' | translate: { name: curtain().listed().name }"
        (click)="moved.emit({ to: 'stop' })"
      >
        <ion-icon aria-hidden="true" [icon]="icons.pause" />
      </button>
      <footer>
        @if (hasPosition()) {
          <ui-level-slider
            kind="position"
            [label]="curtain().listed().name"
            [value]="curtain().commandedPosition() ?? curtain().position()"
            (released)="moved.emit({ to: 'set', position: $event })"
          />
        } @else {
          <button type="button" class="disc" (click)="moved.emit({ to: 'open' })">
            <ion-icon aria-hidden="true" [icon]="icons.play" />
            {{ 'SwitchesInRoomPage.open' | translate }}
          </button>
          <button type="button" class="disc" (click)="moved.emit({ to: 'close' })">
            <ion-icon aria-hidden="true" [icon]="icons.close" />
            {{ 'SwitchesInRoomPage.close' | translate }}
          </button>
        }
      </footer>
    </article>
  `,
  styles: `
    :host,
    article {
      display: grid;
    }
    article {
      --fold: rgb(255 255 255 / 4%);
      --folds: repeating-linear-gradient(to right, transparent 0 12px, var(--fold) 12px 24px);
      background-image: var(--folds), var(--folds);
      background-size: 30% 100%;
      background-repeat: no-repeat;
      background-position: left, right;
    }
    article .stop.disc {
      justify-self: center;
      width: 64px;
      height: 64px;
      font-size: 28px;
      color: var(--danger);
    }
    footer {
      gap: 8px;
    }
    article footer .disc {
      flex: 1;
      width: auto;
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 4px;
      border-radius: var(--radius-round);
      font: var(--type-small);
    }
  `,
})
export class CurtainTile {
  /**
   * The slider prefers the position that was last commanded to the reported one. Only null or
   * undefined falls back to the report, so a commanded 0 is shown as 0.
   */
  readonly curtain = input.required<LiveDevice>();
  /**
   * `position` comes only with the move `set`, when the slider is released; stop, open and close
   * are sent without it.
   */
  readonly moved = output<{ to: CurtainMove; position?: number }>();
  readonly schedulesTapped = output();

  protected readonly icons = { close, pause, play, timeOutline };
  /**
   * Reads the input and then the device's own signal, so the sign follows both a change of
   * reachability and a different curtain in the same tile.
   */
  protected readonly reachability = computed(() => this.curtain().reachability());
  /**
   * The conversion accepts the number 1 as well as the text '1'. A missing configuration becomes
   * NaN, which equals nothing, so such a curtain gets the two buttons instead of a slider.
   */
  protected readonly hasPosition = computed(
    () => Number(this.curtain().listed().info.device_config?.crps) === 1,
  );
}
