/*
 * Lays the projected elements out in a strip that scrolls sideways and snaps, with a row of dots
 * below. A tap on a dot only scrolls the strip; the scroll events that follow write `index`, which
 * highlights the dot.
 */
import { afterNextRender, Component, ElementRef, model, signal, viewChild } from '@angular/core';

/**
 * A carousel with a dot for each slide. With `--slide-width` below 100%, the next slide is partly
 * visible.
 */
@Component({
  selector: 'ui-slides',
  template: `
    <div #strip class="strip" (scroll)="index.set(findCentredSlide())"><ng-content /></div>
    <div class="pager">
      @for (dot of slideIndexes(); track dot) {
        <button
          type="button"
          [attr.aria-label]="dot + 1"
          [attr.aria-current]="dot === index() ? 'true' : null"
          (click)="scrollTo(dot)"
        ></button>
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      min-height: 0;
    }
    .strip {
      display: grid;
      flex: 1 1 auto;
      grid-auto-columns: var(--slide-width, 100%);
      grid-auto-flow: column;
      grid-template-rows: minmax(0, 1fr);
      gap: 12px;
      min-height: 0;
      overflow: auto hidden;
      overscroll-behavior-x: contain;
      scroll-snap-type: x mandatory;
      scrollbar-width: none;
    }
    .strip ::ng-deep > * {
      min-width: 0;
      scroll-snap-align: center;
    }
    .pager {
      display: flex;
      flex: none;
      justify-content: center;
    }
    button {
      height: var(--touch);
      padding: 0 5px;
      background: none;
    }
    button::before {
      content: '';
      display: block;
      width: 8px;
      height: 8px;
      border-radius: var(--radius-round);
      background: var(--surface-pressed);
      transition: width var(--time-change);
    }
    button[aria-current]::before {
      width: 24px;
      background: var(--text);
    }
  `,
})
export class Slides {
  /**
   * Written on each scroll event. A value from the parent moves the highlight but does not scroll
   * the strip.
   */
  readonly index = model(0);
  protected readonly slideIndexes = signal<number[]>([]);
  private readonly strip = viewChild.required<ElementRef<HTMLElement>>('strip');

  constructor() {
    // The slides can be counted only once they are in the DOM. This runs once, so slides added
    // later get no dot.
    afterNextRender(() => this.slideIndexes.set([...this.slides().keys()]));
  }

  scrollTo(index: number) {
    // An index without a slide does nothing.
    this.slides()[index]?.scrollIntoView({
      behavior: 'smooth',
      block: 'nearest',
      inline: 'center',
    });
  }

  /**
   * Compares centres in viewport coordinates, so it works for any slide width. With the strip's
   * centre at 180 and slides centred at 20 and 320, the distances are 160 and 140, so the result
   * is 1. On a tie the earlier slide wins; without slides the result is -1.
   */
  protected findCentredSlide(): number {
    const middle = (element: Element) => {
      const { left, width } = element.getBoundingClientRect();
      return left + width / 2;
    };
    const centre = middle(this.strip().nativeElement);
    const distances = this.slides().map((slide) => Math.abs(middle(slide) - centre));
    return distances.indexOf(Math.min(...distances));
  }

  private slides = () => [...this.strip().nativeElement.children];
}
