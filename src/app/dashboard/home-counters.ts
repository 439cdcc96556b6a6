/*
 * Shows three count tiles that read their numbers from DashboardState and open a list of the
 * matching switches when tapped. Current counts come first; while there are none, the counts of
 * the last visit are shown faded, and a dash if those are missing too. The list is worked out from
 * the live devices and not from the counts, so a tap can open it before the counts are ready.
 */
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DashboardState } from './dashboard-state';
import { DashboardModals } from './dashboard.modals';
import { listSwitchesByStatus, SwitchStatus } from './switches-by-status';

/**
 * Dictionary keys by switch status. The keys have to match the SwitchStatus values exactly, as
 * navigateToList uses the status as an index.
 */
const listTitles = {
  unReachable: 'HomePage.unReachableList',
  Online: 'HomePage.turnedOnList',
  Offline: 'HomePage.turnedOffList',
};

/** Shows how many switches are on, off and unreachable; a tap lists them. */
@Component({
  selector: 'home-counters',
  imports: [TranslatePipe],
  host: { class: 'tiles small devices', '[class.renewing]': '!state.counts()' },
  template: `
    @let counts = state.counts() ?? state.lastCounts();
    <button type="button" class="tile" (click)="navigateToList('unReachable')">
      <b>{{ counts?.unreachable ?? '–' }}</b> <i class="dashed-ring"></i>
      <span>{{ 'HomePage.unReachable' | translate }}</span>
    </button>
    <button
      type="button"
      class="tile"
      [class.lit]="state.counts()?.on"
      (click)="navigateToList('Online')"
    >
      <b>{{ counts?.on ?? '–' }}</b> <i class="mark full"></i>
      <span>{{ 'HomePage.turnedOn' | translate }}</span>
    </button>
    <button type="button" class="tile" (click)="navigateToList('Offline')">
      <b>{{ counts?.off ?? '–' }}</b> <i class="mark"></i>
      <span>{{ 'HomePage.turnedOff' | translate }}</span>
    </button>
  `,
  styles: `
    /* Fits "Unreachable", the longest label. */
    :host(.tiles.small) {
      --half-word: 3.7ch;
    }
    .tile {
      display: grid;
      grid-template-columns: 1fr auto;
      align-content: space-between;
      align-items: center;
      min-height: 76px;
      padding-inline: clamp(6px, 50% - var(--half-word), 14px);
      text-align: start;
    }
    b {
      font: 600 27px/1.1 var(--font);
    }
    span {
      grid-column: span 2;
      font: var(--type-small);
      color: var(--quiet);
      overflow-wrap: anywhere;
    }
    /* Counts of the last visit, until the devices have reported. */
    :host(.renewing) b {
      opacity: 0.45;
    }
    .mark,
    .dashed-ring {
      width: 14px;
      height: 14px;
    }
    .mark {
      border: 2px solid var(--quiet);
      border-radius: 50%;
    }
    .full {
      background: currentColor;
      border-color: currentColor;
    }
  `,
})
export class HomeCounters {
  /**
   * The template lights the middle tile from the current counts alone, so a remembered count never
   * lights it. A current count of 0 is shown as 0 and leaves the tile unlit.
   */
  protected readonly state = inject(DashboardState);
  private readonly modals = inject(DashboardModals);

  /**
   * The one status selects both the title and the switches that the list contains.
   */
  protected navigateToList(status: SwitchStatus) {
    // A function, so that the open list follows changes.
    const details = () => listSwitchesByStatus(this.state.screenDevices.devices(), status);
    // The title is passed untranslated because the modal translates it. The promise lasts until
    // the modal closes, and nothing here has to wait for that.
    void this.modals.openDeviceStatuses(listTitles[status], details);
  }
}
