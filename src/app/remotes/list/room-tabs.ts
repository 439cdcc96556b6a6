/*
 * Shows one pane per room in a horizontally scrolling strip, with a row of tab buttons above it if
 * there is more than one. The scroll position is the single source of truth: tapping a button only
 * scrolls the strip, and the scroll event then updates the position, from which the selected
 * button and the rendered panes follow. The content of a pane comes from a template supplied by
 * the parent.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  computed,
  contentChild,
  ElementRef,
  input,
  signal,
  TemplateRef,
  viewChild,
} from '@angular/core';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { TranslatePipe } from '@ngx-translate/core';
import { RoomTab } from './group-appliances';

/** The visible share of a pane from which on it is rendered. */
const visibilityTolerance = 0.02;

/**
 * Tabs that stay in place while their panes are swiped. Panes out of view are empty, so that the
 * page is only as long as the visible one.
 */
@Component({
  selector: 'remotes-room-tabs',
  imports: [IonLabel, IonSegment, IonSegmentButton, NgTemplateOutlet, TranslatePipe],
  template: `
    @if (tabs().length > 1) {
      <ion-segment
        scrollable
        [value]="currentIndex()"
        (ionChange)="scrollToTab($event.detail.value)"
      >
        @for (tab of tabs(); track tab.id; let index = $index) {
          <ion-segment-button [value]="index">
            <ion-label>{{ tab.name ?? ('RemotePage.all' | translate) }}</ion-label>
          </ion-segment-button>
        }
      </ion-segment>
    }
    <div #strip (scroll)="updatePosition()">
      @for (tab of tabs(); track tab.id; let index = $index) {
        <section>
          @if (
            index > position() - 1 + visibilityTolerance &&
            index < position() + 1 - visibilityTolerance
          ) {
            <ng-container
              [ngTemplateOutlet]="pane()"
              [ngTemplateOutletContext]="{ $implicit: tab }"
            />
          }
        </section>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    ion-segment {
      position: sticky;
      z-index: 2;
      top: 0;
      width: fit-content;
      /* Scrolls when there are many tabs. */
      max-width: calc(100% + var(--space-4));
      margin-bottom: var(--space-4);
    }
    ion-segment-button {
      min-width: auto;
    }
    div {
      display: grid;
      grid-auto-columns: 100%;
      grid-auto-flow: column;
      align-items: start;
      gap: var(--space-4);
      overflow: auto hidden;
      overscroll-behavior-x: contain;
      scroll-snap-type: x mandatory;
      scrollbar-width: none;
    }
    section {
      min-width: 0;
      min-height: 50vh;
      scroll-snap-align: start;
      scroll-snap-stop: always;
    }
    /* In landscape there is no room for tabs that cover the names below them. */
    @media (max-height: 480px) {
      ion-segment {
        position: relative;
      }
    }
    /* Panes reach from edge to edge while swiping. */
    @media (max-width: 650px) {
      div {
        gap: 0;
        margin-inline: calc(-1 * var(--space-4));
      }
      section {
        padding-inline: var(--space-4);
      }
    }
  `,
})
export class RoomTabs {
  /**
   * The order matters: the index of a tab is also the value of its button and the place of its
   * pane in the strip.
   */
  readonly tabs = input.required<RoomTab[]>();
  /**
   * The parent has to supply a template named `pane`; it receives the tab as its implicit
   * variable.
   */
  protected readonly pane = contentChild.required<TemplateRef<{ $implicit: RoomTab }>>('pane');
  /**
   * With the tolerance, position 1 renders only pane 1, and so does 1.01, which absorbs small
   * inaccuracies in scrolling. At 1.1 the bounds are 0.12 and 2.08, so panes 1 and 2 are both
   * rendered.
   */
  protected readonly visibilityTolerance = visibilityTolerance;
  /** The scroll position in units of panes; fractional during a swipe. */
  protected readonly position = signal(0);
  /**
   * The selected button changes halfway through a swipe: 0.4 still gives 0, 0.6 gives 1.
   */
  protected readonly currentIndex = computed(() => Math.round(this.position()));
  private readonly strip = viewChild.required<ElementRef<HTMLElement>>('strip');

  /**
   * Measures the distance between the first two panes rather than a pane's width, so that the gap
   * is included. With panes of 400 and a gap of 16, a scroll offset of 208 gives 208 / 416 = 0.5.
   * In right-to-left layouts both numbers are negative and the quotient stays positive.
   */
  protected updatePosition() {
    const distance = this.offsetOf(1);
    // A distance of zero gives position 0 instead of a division by zero.
    this.position.set(distance ? this.strip().nativeElement.scrollLeft / distance : 0);
  }

  /**
   * Does not set the position itself; the scroll events do so while the strip moves.
   */
  protected scrollToTab = (tab: unknown) =>
    this.strip().nativeElement.scrollTo({ left: this.offsetOf(Number(tab)) });

  /** Negative in right-to-left layouts, as `scrollLeft` is. */
  private offsetOf(tab: number) {
    // `offsetLeft` is not measured from the strip itself, so the first pane's offset is
    // subtracted. A pane that does not exist counts as 0.
    const panes = this.strip().nativeElement.children as HTMLCollectionOf<HTMLElement>;
    return (panes[tab]?.offsetLeft ?? 0) - (panes[0]?.offsetLeft ?? 0);
  }
}
