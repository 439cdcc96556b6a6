/*
 * Turns a pointer position on a ring, or an arrow key, into a colour temperature. One angle is the
 * state behind the knob, the tint and the label: it follows the kelvin input, is overwritten while
 * the user turns the knob, and is derived again when the input changes. A drag runs from pointer
 * down through the moves to pointer up or cancel and emits only at its end, while an arrow key
 * emits at each press.
 */
import {
  Component,
  computed,
  ElementRef,
  input,
  linkedSignal,
  output,
  viewChild,
} from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { angleOf, isOutsideArc, kelvinOf, tintOf } from './temperature';

/**
 * Kelvin to add per key press. Other keys give undefined, so onKeyDown leaves them alone and Tab
 * still moves the focus.
 */
const keySteps: Record<string, number | undefined> = {
  ArrowRight: 100,
  ArrowUp: 100,
  ArrowLeft: -100,
  ArrowDown: -100,
};

export interface DialedTemperature {
  /** "#rrggbb" */
  colour: string;
  kelvin: number;
}

/** A dial from warm to cool white; emits the temperature when the finger is lifted. */
@Component({
  selector: 'lights-color-temp-dial',
  template: `
    <div
      #ring
      id="circle"
      role="slider"
      tabindex="0"
      [attr.aria-label]="label()"
      [attr.aria-valuemin]="range.MIN"
      [attr.aria-valuemax]="range.MAX"
      [attr.aria-valuenow]="shownKelvin()"
      [attr.aria-valuetext]="shownKelvin() + ' K'"
      (pointerdown)="onPointerDown($event)"
      (pointermove)="onPointerMove($event)"
      (pointerup)="onPointerUp($event)"
      (pointercancel)="onPointerUp($event)"
      (keydown)="onKeyDown($event)"
      (touchstart)="$event.stopPropagation()"
      (mousedown)="$event.stopPropagation()"
    >
      <i id="dot" [style.rotate.deg]="angle() ?? 0"></i>
      <span id="wwwSlider__bulb" [style.background]="tint()"></span>
      <i class="flaticon-Lights"></i>
      @if (angle() !== undefined) {
        <b>{{ shownKelvin() }} K</b>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    div {
      display: grid;
      place-items: center;
      position: relative;
      width: min(300px, 100%, 100vh - 80px);
      aspect-ratio: 1;
      margin: 0 auto;
      border-radius: 50%;
      touch-action: none;
      cursor: pointer;

      > * {
        grid-area: 1 / 1;
        pointer-events: none;
      }
    }
    /* The ring, open at its bottom. */
    div::before {
      content: '';
      grid-area: 1 / 1;
      width: 100%;
      height: 100%;
      border-radius: 50%;
      background: conic-gradient(
        from 225deg,
        #ffb14a,
        #fff 135deg,
        #9fd8ff 270deg,
        var(--item-bg) 270deg
      );
      mask: radial-gradient(closest-side, transparent 75%, #000 75.5%);
    }
    #dot {
      position: relative;
      width: 34px;
      height: 100%;

      &::before {
        content: '';
        position: absolute;
        top: 1.5px;
        left: 0;
        width: 34px;
        height: 34px;
        border: 3px solid var(--body-bg);
        border-radius: 50%;
        background: #fff;
      }
    }
    #wwwSlider__bulb {
      width: 42%;
      height: 42%;
      border-radius: 50%;
      filter: blur(14px);
    }
    .flaticon-Lights {
      font-size: 64px;
      color: var(--text-on-lit);
    }
    b {
      position: relative;
      align-self: end;
      font: var(--type-label);
    }
  `,
})
export class ColorTempDial {
  readonly label = input('');
  /** The initial temperature; undefined if the light has not reported it. */
  readonly kelvin = input<number>();
  readonly chosen = output<DialedTemperature>();

  protected readonly range = AppConstants.COLOR_TEMP_RANGE;
  /**
   * Degrees clockwise from the top of the ring. Undefined means that no temperature is known yet,
   * which hides the label. 0 is a real position, so compare with undefined instead of testing for
   * truthiness.
   */
  protected readonly angle = linkedSignal(() => {
    const kelvin = this.kelvin();
    return kelvin === undefined ? undefined : angleOf(kelvin);
  });
  protected readonly tint = computed(() => tintOf(this.angle() ?? 0));
  /**
   * Rounded up for display only: emitChosen passes on the result of kelvinOf as it is.
   */
  protected readonly shownKelvin = computed(() => Math.ceil(kelvinOf(this.angle() ?? 0)));
  private readonly ring = viewChild.required<ElementRef<HTMLElement>>('ring');
  /** Id of the pointer that drags the knob. */
  private pointerId?: number | undefined;
  /**
   * True once a drag has set an angle, so a press that lands outside the arc emits nothing.
   */
  private hasTurned = false;

  protected onPointerDown(event: PointerEvent) {
    // With the capture, moves keep arriving here after the finger has slid off the ring.
    this.ring().nativeElement.setPointerCapture(event.pointerId);
    this.pointerId = event.pointerId;
    this.hasTurned = false;
    // Makes a plain tap move the knob. The pointer id must be stored before this, or the move
    // would be ignored.
    this.onPointerMove(event);
  }

  protected onPointerMove({ pointerId, clientX, clientY }: PointerEvent) {
    // Drops hovering, other fingers, and the rest of a drag that has already left the arc.
    if (pointerId !== this.pointerId) return;
    const { left, top, width } = this.ring().nativeElement.getBoundingClientRect();
    const right = clientX - left - width / 2;
    const down = clientY - top - width / 2;
    // Passing right before up puts 0 at the top and makes angles grow clockwise: a pointer
    // straight left of the centre gives -90, which becomes 270. Rounding comes before the modulo,
    // so -0.3 ends as 0 and not as 360.
    const angle = Math.round((Math.atan2(right, -down) * 180) / Math.PI + 360) % 360;
    // Ends the drag: otherwise the knob would jump from one end to the other.
    if (isOutsideArc(angle)) {
      this.pointerId = undefined;
      return;
    }
    this.angle.set(angle);
    this.hasTurned = true;
  }

  protected onPointerUp(event: PointerEvent) {
    // Takes in the place of the lift while the pointer id is still set. If the drag left the arc
    // earlier, this does nothing and the last angle inside the arc is emitted.
    this.onPointerMove(event);
    this.pointerId = undefined;
    if (this.hasTurned) this.emitChosen();
    this.hasTurned = false;
  }

  protected onKeyDown(event: KeyboardEvent) {
    const step = keySteps[event.key];
    if (!step) return;
    event.preventDefault();
    // The step is made in kelvin, not in degrees; without a known temperature it starts from angle
    // 0.
    this.angle.set(angleOf(kelvinOf(this.angle() ?? 0) + step));
    this.emitChosen();
  }

  private emitChosen() {
    const angle = this.angle();
    if (angle !== undefined) this.chosen.emit({ colour: tintOf(angle), kelvin: kelvinOf(angle) });
  }
}
