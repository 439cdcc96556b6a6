/*
 * Turns a list of numbers into an SVG path on a 100 by 100 canvas that is stretched to the space
 * available. The highest value decides the grid step, the step decides the top of the scale, and
 * the labels, grid lines and curve are all placed in percent of that top. The texts are HTML
 * outside the SVG, so the stretching does not distort them. Everything is computed from the
 * inputs, and the scale starts at zero.
 */
import { Component, computed, input } from '@angular/core';

/**
 * Ascending, because the first match is taken. The final 10 ensures a match, as the minimum is
 * less than ten times its power of ten.
 */
const roundSteps = [1, 2, 3, 4, 5, 6, 8, 10];
/**
 * Shared by all charts, to number their gradients.
 */
let chartCount = 0;

/** Distance of the grid lines: a round number that needs at most `count` labels, including the zero. */
export function findGridStep(highest: number, count: number): number {
  // `count` labels leave `count - 1` gaps, so `count` must be at least 2. A highest value of 0
  // falls back to 1, as it has no usable logarithm.
  const minimum = highest / (count - 1) || 1;
  const power = 10 ** Math.floor(Math.log10(minimum));
  // For 0.78 and 3 labels the minimum is 0.39 and the power 0.1, so 4 is the first step that
  // suffices: 0.4. The small tolerance keeps a rounding error from choosing the next larger step.
  return power * roundSteps.find((step) => step * power >= minimum * (1 - 1e-9))!;
}

/** A line chart with a gradient below the line, 110 px high. */
@Component({
  selector: 'ui-line-chart',
  host: { role: 'img', '[attr.aria-label]': 'label()', '[attr.aria-hidden]': '!label() || null' },
  template: `
    <div class="y-labels">
      @for (label of yLabels(); track label.text) {
        <span [style.bottom.%]="label.position"
          ><bdi>{{ label.text }} {{ unit() }}</bdi></span
        >
      }
      <i>{{ widestLabel() }} {{ unit() }}</i>
    </div>
    <div class="plot">
      <svg viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true">
        <linearGradient x1="0" y1="0" x2="0" y2="1" [attr.id]="gradientId">
          <stop class="top" offset="0" />
          <stop class="bottom" offset="1" />
        </linearGradient>
        @for (label of yLabels(); track label.text) {
          <path class="grid" [attr.d]="'M0 ' + (100 - label.position) + 'H100'" />
        }
        <path
          [attr.d]="'M0 100L' + line() + 'L100 100Z'"
          [attr.fill]="'url(#' + gradientId + ')'"
        />
        <path class="line" [attr.d]="'M' + line()" />
      </svg>
    </div>
    <div class="x-labels">
      @for (label of xLabels(); track label.position) {
        <span
          [style.inset-inline-start.%]="label.position"
          [class.first]="label.position === 0"
          [class.last]="label.position === 100"
          ><bdi>{{ label.text }}</bdi></span
        >
      }
    </div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template: 1fr 24px / auto 1fr;
      gap: 0 10px;
      height: 110px;
      padding-top: 8px;
      font: var(--type-tiny);
      color: var(--text-quiet);
      direction: ltr;
    }
    .y-labels {
      position: relative;
      min-width: 18px;
    }
    .y-labels span {
      position: absolute;
      translate: 0 50%;
      white-space: nowrap;
    }
    /* Invisible; gives the column the width of its widest label. */
    .y-labels i {
      visibility: hidden;
      white-space: nowrap;
    }
    .plot {
      position: relative;
    }
    svg {
      position: absolute;
      width: 100%;
      height: 100%;
      overflow: visible;
    }
    path {
      vector-effect: non-scaling-stroke;
    }
    .grid {
      stroke: var(--hairline);
    }
    .line {
      fill: none;
      stroke: var(--accent, var(--orange));
      stroke-opacity: 0.2;
    }
    .top {
      stop-color: var(--accent, var(--orange));
    }
    .bottom {
      stop-color: var(--item-bg);
    }
    .x-labels {
      position: relative;
      grid-column: 2;
      container-type: inline-size;
    }
    /* On small phones and in large text they would overlap. */
    @container (max-width: 37ch) {
      .x-labels:has(:nth-child(6)) span:nth-child(even) {
        display: none;
      }
    }
    .x-labels span {
      position: absolute;
      bottom: 0;
      translate: -50% 0;
      white-space: nowrap;
    }
    .x-labels .first {
      translate: 0 0;
    }
    .x-labels .last {
      translate: -100% 0;
    }
  `,
})
export class LineChart {
  /** Without it the chart is hidden from screen readers. */
  readonly label = input('');
  readonly values = input<readonly number[]>([]);
  /**
   * Spread evenly over the width like the values, so a label stands below its value only if both
   * lists have the same length.
   */
  readonly labels = input<readonly string[]>([]);
  readonly maxXLabels = input(5);
  /**
   * Includes the zero, so at least 2.
   */
  readonly maxYLabels = input(3);
  /** Follows each value of the y axis. */
  readonly unit = input('');

  /**
   * Unique in the document, because `url(#…)` finds the gradient by its id and would otherwise
   * take that of another chart.
   */
  protected readonly gradientId = `chart-${chartCount++}`;
  /**
   * The added 0 covers an empty list and keeps negative values away from the logarithm.
   */
  private readonly gridStep = computed(() =>
    findGridStep(Math.max(0, ...this.values()), this.maxYLabels()),
  );
  /**
   * The highest value rounded up to whole steps: 0.78 with a step of 0.4 gives 2 steps, so 0.8. At
   * least one step, or the positions would be divided by zero.
   */
  private readonly maxY = computed(
    () =>
      this.gridStep() *
      Math.max(1, Math.ceil(Math.max(0, ...this.values()) / this.gridStep() - 1e-9)),
  );
  /**
   * A step of 0.4 up to 0.8 gives "0.0", "0.4" and "0.8" at 0, 50 and 100 percent.
   */
  protected readonly yLabels = computed(() => {
    const step = this.gridStep();
    const maxY = this.maxY();
    // Rounded, since the quotient of two fractions may miss the whole number slightly.
    const count = Math.round(maxY / step) + 1;
    // The same number of decimals for all: 0.0, 0.5, 1.0.
    const decimals = Math.max(0, -Math.floor(Math.log10(step) + 1e-9));
    return Array.from({ length: count }, (_, n) => ({
      position: (100 * n * step) / maxY,
      text: (n * step).toFixed(decimals),
    }));
  });
  /**
   * Compares the number of characters, not the rendered width.
   */
  protected readonly widestLabel = computed(() =>
    this.yLabels().reduce((widest, { text }) => (text.length > widest.length ? text : widest), ''),
  );
  /**
   * Has no leading command, because the template uses it twice: for the line and for the closed
   * area below it. SVG counts y downwards, hence `100 -`.
   */
  protected readonly line = computed(() => {
    const values = this.values();
    // A single value is doubled to draw a flat line; with one point the division below would be by
    // zero.
    const points = values.length === 1 ? [values[0]!, values[0]!] : values;
    return points
      .map(
        (value, index) =>
          `${(100 * index) / (points.length - 1)} ${100 - (100 * value) / this.maxY()}`,
      )
      .join('L');
  });
  protected readonly xLabels = computed(() => {
    const labels = this.labels();
    // Of 7 labels with at most 5 allowed, every second stays: 0, 2, 4 and 6.
    const every = Math.ceil(labels.length / this.maxXLabels());
    // The position counts the dropped labels too, so the rest keep their places. The last label
    // may be among those dropped.
    return labels.flatMap((text, index) =>
      index % every ? [] : { text, position: (100 * index) / Math.max(1, labels.length - 1) },
    );
  });
}
