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

/** So much of a pane may stick out before it counts as seen. */
const tolerance = 0.02;

/**
 * Tabs that stay above while their panes are swiped. The template inside draws a pane; panes out of
 * sight are empty, so that the page is as long as what it shows.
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
        @for (tab of tabs(); track tab.id; let at = $index) {
          <ion-segment-button [value]="at">
            <ion-label>{{ tab.name ?? ('RemotePage.all' | translate) }}</ion-label>
          </ion-segment-button>
        }
      </ion-segment>
    }
    <div #strip (scroll)="updatePosition()">
      @for (tab of tabs(); track tab.id; let at = $index) {
        <section>
          @if (
            at > position() - 1 + visibilityTolerance && at < position() + 1 - visibilityTolerance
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
      /* Many of them run past the edge. */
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
    /* A swipe goes from edge to edge. */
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
  readonly tabs = input.required<RoomTab[]>();
  protected readonly pane = contentChild.required<TemplateRef<{ $implicit: RoomTab }>>('pane');
  protected readonly visibilityTolerance = tolerance;
  /** Where the strip stands, in panes; a swipe goes through the fractions. */
  protected readonly position = signal(0);
  protected readonly currentIndex = computed(() => Math.round(this.position()));
  private readonly strip = viewChild.required<ElementRef<HTMLElement>>('strip');

  protected updatePosition() {
    const distance = this.offsetOf(1);
    this.position.set(distance ? this.strip().nativeElement.scrollLeft / distance : 0);
  }

  protected scrollToTab = (tab: unknown) =>
    this.strip().nativeElement.scrollTo({ left: this.offsetOf(Number(tab)) });

  /** Negative where people read from right to left, as the strip's own place is. */
  private offsetOf(tab: number) {
    const panes = this.strip().nativeElement.children as HTMLCollectionOf<HTMLElement>;
    return (panes[tab]?.offsetLeft ?? 0) - (panes[0]?.offsetLeft ?? 0);
  }
}
