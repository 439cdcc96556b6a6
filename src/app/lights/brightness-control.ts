/*
 * Shows a brightness as a slider, a sun icon that turns with it and an optional glowing bulb. Two
 * values are kept apart: the level follows the finger and drives the icon and bulb, while the
 * slider's own position comes from the parent's percentage.
 */
import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { sunnyOutline } from 'ionicons/icons';
import { LevelSlider } from '../ui/level-slider';

/** A slider for a light's brightness in per cent, with a bulb that previews it. */
@Component({
  selector: 'lights-brightness-control',
  imports: [IonIcon, LevelSlider],
  template: `
    @if (showBulb()) {
      <div
        class="bulb"
        [class.lit]="level() >= 1"
        [style.box-shadow]="'0 0 ' + level() / 2 + 'px ' + level() / 8 + 'px #fff'"
      >
        <i class="flaticon-Lights" [style.opacity]="level() < 1 ? 1 : level() / 100 + 0.4"></i>
      </div>
    }
    <div class="line">
      <ion-icon aria-hidden="true" [icon]="icon" [style.rotate.deg]="2.5 * level()" />
      <ui-level-slider
        [label]="label()"
        [step]="2"
        [value]="rounded()"
        (dragged)="onMove($event)"
        (released)="chosen.emit($event)"
      />
    </div>
  `,
  styles: `
    :host {
      display: block;
      --track: var(--surface-key);
    }
    .bulb {
      display: grid;
      place-items: center;
      width: 168px;
      height: 168px;
      margin: 66px auto 72px;
      border-radius: 50%;
      background: var(--item-bg);
      font-size: 84px;
      color: var(--text-quiet);

      &.lit {
        background: #fff;
        color: var(--text-on-lit);
      }
    }
    .line {
      display: flex;
      align-items: center;
      gap: var(--space-3);
    }
    ion-icon {
      flex: none;
      font-size: 26px;
      color: var(--text-quiet);
    }
  `,
})
export class BrightnessControl {
  readonly label = input('');
  readonly percent = input(0);
  readonly showBulb = input(true);
  /**
   * Emitted on release, whereas `moved` is emitted during the drag; a parent can listen to either.
   */
  readonly chosen = output<number>();
  readonly moved = output<number>();

  protected readonly icon = sunnyOutline;
  /** The level while the slider is dragged. */
  protected readonly level = linkedSignal(() => this.percent());
  /**
   * Fits the slider's step of 2: 37 gives 2 * Math.round(18.5) = 38, and 36 stays 36. It reads the
   * percentage and not the level, so a drag does not feed back into the slider.
   */
  protected readonly rounded = computed(() => 2 * Math.round(this.percent() / 2));

  /**
   * The local level updates the preview at once and holds until the percentage changes, when the
   * linked signal takes over the parent's value.
   */
  protected onMove(level: number) {
    this.level.set(level);
    this.moved.emit(level);
  }
}
