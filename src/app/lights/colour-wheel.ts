/*
 * Lets the user pick a hue by direction and a saturation by distance from the centre. Pointer
 * moves and arrow keys both end in one method that stores the position and emits its hex colour,
 * so a drag emits continuously. The position, not the hex string, is the state that the knob and
 * the spoken value are derived from; a colour from outside replaces it only if it differs from the
 * one the position already stands for.
 */
import {
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { hexToHue, hueToHex } from '../core/utils/colours';

const keySteps: Record<string, [hue: number, saturation: number] | undefined> = {
  ArrowRight: [5, 0],
  ArrowLeft: [-5, 0],
  ArrowUp: [0, 0.05],
  ArrowDown: [0, -0.05],
};

/**
 * A colour wheel with white in the middle. Emits colours picked by finger or arrow keys, not those
 * set from outside.
 */
@Component({
  selector: 'lights-colour-wheel',
  host: {
    role: 'slider',
    tabindex: '0',
    'aria-valuemin': '0',
    'aria-valuemax': '360',
    '[attr.aria-label]': 'label()',
    '[attr.aria-valuenow]': 'hue()',
    '[attr.aria-valuetext]': 'valueText()',
    '(pointerdown)': 'onPointerDown($event)',
    '(pointermove)': 'onPointerMove($event)',
    '(keydown)': 'onKeyDown($event)',
    // Prevents Ionic's swipe-back gesture when a drag begins near the screen's edge.
    '(touchstart)': '$event.stopPropagation()',
    '(mousedown)': '$event.stopPropagation()',
  },
  template: `
    <i [style.left.%]="knob().x" [style.top.%]="knob().y" [style.background]="colour()"></i>
  `,
  styles: `
    :host {
      display: block;
      position: relative;
      width: min(300px, 100%, 100vh - 80px);
      aspect-ratio: 1;
      margin: 0 auto;
      border-radius: 50%;
      background:
        radial-gradient(closest-side, #fff, transparent),
        conic-gradient(from 90deg, #f00, #f0f, #00f, #0ff, #0f0, #ff0, #f00);
      touch-action: none;
      cursor: pointer;
    }
    i {
      position: absolute;
      width: 34px;
      height: 34px;
      margin: -17px;
      border: 3px solid #fff;
      border-radius: 50%;
      box-shadow: 0 0 0 2px var(--body-bg);
      pointer-events: none;
    }
  `,
})
export class ColourWheel {
  readonly label = input('');
  /** "#rrggbb" */
  readonly colour = input('#ffffff');
  readonly picked = output<string>();

  /** Keeps the hue when the colour becomes white, which has none of its own. */
  private readonly position = linkedSignal<string, ReturnType<typeof hexToHue>>({
    source: this.colour,
    // A parent usually hands the picked colour straight back. Returning the old position then
    // keeps the exact hue and saturation, which a hex colour with 8 bits per channel cannot hold,
    // so the knob does not jitter during a drag. On the first run there is no earlier value and
    // the colour is converted.
    computation: (colour, before) => {
      const position = before?.value;
      const isUnchanged = position && hueToHex(position.hue, position.saturation) === colour;
      return isUnchanged ? position : hexToHue(colour);
    },
  });
  protected readonly hue = computed(() => Math.round(this.position().hue));
  protected readonly valueText = computed(
    () => `${this.hue()}°, ${Math.round(100 * this.position().saturation)}%`,
  );
  /**
   * Percentages of the disc, with y growing downwards: hue 180 at saturation 0.5 gives x 25 and y
   * 50, halfway to the left edge.
   */
  protected readonly knob = computed(() => {
    const { hue, saturation } = this.position();
    const angle = (hue * Math.PI) / 180;
    return {
      x: 50 + 50 * saturation * Math.cos(angle),
      y: 50 - 50 * saturation * Math.sin(angle),
    };
  });
  private readonly disc = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected onPointerDown(event: PointerEvent) {
    this.disc.setPointerCapture(event.pointerId);
    this.onPointerMove(event);
  }

  protected onPointerMove({ pointerId, clientX, clientY }: PointerEvent) {
    // Only a pressed pointer holds the capture, so hovering is ignored. The browser releases it on
    // lift or cancel, which is why no handler for pointer up is needed.
    if (!this.disc.hasPointerCapture(pointerId)) return;
    const { left, top, width } = this.disc.getBoundingClientRect();
    const radius = width / 2;
    const right = clientX - left - radius;
    const up = top + radius - clientY;
    // Counter-clockwise from the right, matching the gradient in the styles: straight up is 90,
    // straight down is -90 and becomes 270.
    const hue = ((Math.atan2(up, right) * 180) / Math.PI + 360) % 360;
    // Beyond the rim the saturation stays at 1, so a finger outside the disc still turns the hue.
    this.pick(hue, Math.min(Math.hypot(right, up) / radius, 1));
  }

  protected onKeyDown(event: KeyboardEvent) {
    const step = keySteps[event.key];
    if (!step) return;
    event.preventDefault();
    const { hue, saturation } = this.position();
    // The hue wraps round, 0 - 5 becoming 355, while the saturation stops at its ends, 0.98 + 0.05
    // becoming 1.
    this.pick((hue + step[0] + 360) % 360, Math.max(0, Math.min(1, saturation + step[1])));
  }

  private pick(hue: number, saturation: number) {
    this.position.set({ hue, saturation });
    this.picked.emit(hueToHex(hue, saturation));
  }
}
