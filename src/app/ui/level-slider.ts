import { afterRenderEffect, Component, input, output, signal, viewChild } from '@angular/core';
import { IonRange } from '@ionic/angular/ion-range';

const settleTimeoutMs = 1500;

/**
 * The thick slider of a tile: a dimmer's level or a curtain's position. Returns to `value` when no
 * new value arrives after a drag.
 */
@Component({
  selector: 'ui-level-slider',
  imports: [IonRange],
  host: {
    '[class]': 'kind()',
    '[class.busy]': 'busy()',
    '[class.unknown]': 'value() === undefined && !ignoresValue()',
    // Keeps a drag near the screen's edge from starting Ionic's swipe back.
    '(touchstart)': '$event.stopPropagation()',
    '(mousedown)': '$event.stopPropagation()',
  },
  template: `
    <ion-range
      pin
      snaps
      [ticks]="false"
      [aria-label]="label()"
      [min]="min()"
      [max]="max()"
      [step]="step()"
      [disabled]="disabled()"
      (ionKnobMoveStart)="startDrag()"
      (ionInput)="ignoresValue() && dragged.emit(+$event.detail.value)"
      (ionChange)="endDrag($event.detail.value)"
    />
  `,
  styles: `
    :host {
      display: block;
      width: 100%;
    }
    :host(.busy) {
      pointer-events: none;
    }
    ion-range {
      --height: 44px;
      --bar-height: 36px;
      --bar-border-radius: 18px;
      --bar-background: var(--track, var(--body-bg));
      --bar-background-active: var(--accent, var(--orange));
      --knob-size: 28px;
      --knob-background: var(--text);
      --knob-box-shadow: none;
      min-height: 44px;
      padding: 0 18px;
    }
    :host(.position) ion-range {
      --bar-background-active: #8e8a82;
    }
    ion-range::part(bar) {
      width: calc(100% + 36px);
      margin-inline-start: -18px;
    }
    ion-range::part(bar-active) {
      top: 4px;
      height: 28px;
      margin-inline: -14px;
    }
    /* Hidden at first, or it would be seen to jump from the start to its position. */
    ion-range::part(knob-handle) {
      animation: settle 0.1s step-end;
    }
    @keyframes settle {
      from {
        visibility: hidden;
      }
    }
    :host(.unknown) ion-range::part(knob-handle),
    :host(.unknown) ion-range::part(bar-active) {
      opacity: 0;
    }
    ion-range::part(pin) {
      padding: 4px 10px;
      border-radius: var(--radius-round);
      background: var(--body-bg);
      color: var(--text);
    }
    ion-range.range-disabled {
      --bar-background-active: #353533;
      --knob-background: #8e8a82;
      opacity: 1;
    }
  `,
})
export class LevelSlider {
  readonly label = input('');
  /** Undefined while unknown; then there is no knob until the user touches the slider. */
  readonly value = input<number | undefined>(0);
  readonly min = input(0);
  readonly max = input(100);
  readonly step = input(1);
  readonly kind = input<'power' | 'position'>('power');
  readonly disabled = input(false);
  readonly busy = input(false);
  readonly released = output<number>();
  /** The value during a drag. */
  readonly dragged = output<number>();

  private readonly range = viewChild.required(IonRange);
  /** During a drag, and until the new value had time to arrive, `value` does not move the knob. */
  protected readonly ignoresValue = signal(false);
  private settleTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    afterRenderEffect(() => {
      const value = this.value();
      if (this.busy()) this.ignoresValue.set(false);
      else if (!this.ignoresValue()) this.range().value = value ?? this.min();
    });
  }

  protected startDrag() {
    clearTimeout(this.settleTimer);
    this.ignoresValue.set(true);
  }

  protected endDrag(value: unknown) {
    if (this.disabled()) {
      // Disabled during the drag.
      this.ignoresValue.set(false);
      this.range().value = this.value() ?? this.min();
      return;
    }
    clearTimeout(this.settleTimer);
    this.settleTimer = setTimeout(() => this.ignoresValue.set(false), settleTimeoutMs);
    this.released.emit(Number(value));
  }
}
