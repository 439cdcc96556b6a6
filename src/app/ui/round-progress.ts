/*
 * Draws a progress ring as SVG: a full circle as the track and a path over it as the arc. Angular
 * binds the colours, sizes and direction, but the shape of the arc is set directly on the path
 * element, so that frames need no change detection. An effect after rendering compares the current
 * value with the one before and either redraws at once or starts an animation. Each frame of an
 * animation draws a value, emits it and requests the next frame.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { arcPath, easings } from './arc';

let instanceCount = 0;
/**
 * Read once when the module loads. Where matchMedia does not exist this is undefined, and
 * animations keep their normal duration.
 */
const prefersReducedMotion = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;

/** A ring whose arc is animated to `current` of `max`. */
@Component({
  selector: 'round-progress',
  host: {
    role: 'progressbar',
    'aria-valuemin': '0',
    '[attr.aria-valuemax]': 'max()',
    '[attr.aria-valuenow]': 'current()',
    '[class.responsive]': 'responsive()',
    '[style.width.px]': 'responsive() ? undefined : side()',
    '[style.height.px]': 'responsive() ? undefined : height()',
    '[style.padding-bottom]': 'responsive() ? (semicircle() ? "50%" : "100%") : undefined',
  },
  template: `
    <svg [attr.viewBox]="'0 0 ' + side() + ' ' + height()" aria-hidden="true">
      @if (gradient()) {
        <linearGradient [attr.id]="'linear-' + id">
          <stop offset="0%" stop-color="#FF9C00" />
          <stop offset="100%" stop-color="#FFC900" />
        </linearGradient>
      }
      <circle
        fill="none"
        [attr.cx]="radius()"
        [attr.cy]="radius()"
        [attr.r]="radius() - stroke() / 2"
        [style.stroke]="strokeColor() || '#101010'"
        [style.stroke-width]="stroke()"
      />
      <path
        #arc
        fill="none"
        [style.stroke]="arcColour()"
        [style.stroke-width]="stroke()"
        [style.stroke-linecap]="rounded() ? 'round' : 'butt'"
        [attr.transform]="transform()"
      />
    </svg>
  `,
  styles: `
    :host {
      display: block;
      position: relative;
      overflow: hidden;
    }
    :host(.responsive) {
      width: 100%;
    }
    :host(.responsive) svg {
      position: absolute;
      inset: 0;
      width: 100%;
      height: 100%;
    }
  `,
})
export class RoundProgressComponent {
  readonly current = input<number>();
  readonly max = input<number>();
  readonly radius = input(125);
  readonly stroke = input(15);
  readonly strokeColor = input('');
  readonly color = input('');
  /** Draws the arc in `color` instead of the gradient. */
  readonly disableGradient = input<unknown>(false);
  readonly on = input(false);
  readonly rounded = input(false);
  readonly responsive = input(false);
  readonly clockwise = input(true);
  readonly semicircle = input(false);
  readonly animation = input<keyof typeof easings>('easeOutCubic');
  readonly duration = input(prefersReducedMotion ? 0 : 700);
  readonly animationDelay = input(0);
  /** The value of each rendered frame. */
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onRender = output<number>();

  /** Several rings share a page, and a hidden page's gradient cannot be referenced: ids must be unique. */
  protected readonly id = instanceCount++;
  protected readonly side = computed(() => 2 * this.radius());
  /**
   * A semicircle shows only the upper half: a radius of 125 gives a box of 250 by 125.
   */
  protected readonly height = computed(() => (this.semicircle() ? this.radius() : this.side()));
  protected readonly gradient = computed(() => this.on() && !this.disableGradient());
  protected readonly arcColour = computed(() => {
    if (this.gradient()) return `url(#linear-${this.id})`;
    return this.on() ? this.color() : '#5F5F5F';
  });
  /**
   * Moves the start of the arc or mirrors it. With a radius of 50 and a stroke of 20, the top
   * point (50, 10) lands at (10, 50) for a clockwise semicircle, the left end of its base, and at
   * (90, 50) for the other direction. A full ring is only mirrored: x becomes side - x.
   */
  protected readonly transform = computed(() => {
    const side = this.side();
    if (this.semicircle())
      return this.clockwise()
        ? `translate(0, ${side}) rotate(-90)`
        : `translate(${side},${side}) rotate(90) scale(-1, 1)`;
    return this.clockwise() ? null : `scale(-1, 1) translate(-${side} 0)`;
  });

  private readonly arc = viewChild.required<ElementRef<SVGPathElement>>('arc');
  /**
   * The value given last, before clamping. It is the target of the latest animation and not what
   * is drawn at the moment.
   */
  private lastCurrent?: number | undefined;
  /**
   * Number of the animation that started last; frames that carry an older number stop.
   */
  private latestAnimation = 0;
  private readonly destroyRef = inject(DestroyRef);

  constructor() {
    afterRenderEffect(() => {
      const before = this.lastCurrent;
      this.lastCurrent = this.current();
      // If something else changed, such as the maximum, the arc is redrawn without an animation.
      if (this.lastCurrent === before) this.draw(this.clamp(before));
      else this.animate(this.clamp(before), this.clamp(this.lastCurrent));
    });
  }

  /**
   * Keeps values within 0 and the maximum: of 100, 150 becomes 100 and -5 becomes 0. NaN counts as
   * 0, and without a maximum everything does.
   */
  private clamp = (value = 0) => Math.min(Math.max(value || 0, 0), this.max() ?? 0);

  private draw(value: number) {
    const radius = this.radius();
    // The stroke is centred on the path, so half of it is subtracted to keep it within the box:
    // 125 - 15 / 2 = 117.5.
    const path = arcPath(
      value,
      this.max() ?? 0,
      radius - this.stroke() / 2,
      radius,
      this.semicircle(),
    );
    this.arc().nativeElement.setAttribute('d', value > 0 ? path : '');
  }

  /** A newer animation stops this one when it starts. */
  private animate(from: number, to: number) {
    // The settings are read before the delay, so a later change does not affect this animation.
    const ease = easings[this.animation()];
    const duration = this.duration();
    const delayMs = this.animationDelay();
    const start = () => {
      // The clock starts after the delay, and until then an older animation keeps running.
      const startMs = performance.now();
      const animation = ++this.latestAnimation;
      const frame = () => {
        if (animation !== this.latestAnimation || this.destroyRef.destroyed) return;
        // Limited to the duration, so that a late frame ends exactly there: 710 ms of 700 count as
        // 700, and no further frame is requested.
        const elapsed = Math.min(performance.now() - startMs, duration);
        const value = ease(elapsed, from, to - from, duration);
        this.draw(value);
        this.onRender.emit(value);
        if (elapsed < duration) requestAnimationFrame(frame);
      };
      requestAnimationFrame(frame);
    };
    if (delayMs > 0) setTimeout(start, delayMs);
    else start();
  }
}
