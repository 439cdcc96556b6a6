/*
 * Lists networks as tappable rows with a radio icon and a signal symbol, below a button that asks
 * for a scan. Scanning and selection are both left to the parent: taps go out as events, and the
 * list changes when the parent updates the inputs. A list already found stays visible during
 * another scan; the spinner text appears only while there are no networks.
 */
import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { ellipseOutline, radioButtonOn, refreshOutline } from 'ionicons/icons';
import { Row } from '../row';

/** A Wi-Fi network found by a device. */
export interface FoundNetwork {
  /**
   * Label, track key and emitted value in one, so each name should occur once in the list.
   */
  ssid: string;
  /**
   * Used as the CSS class of the symbol: '' draws it in full, "medium" dims the outer arc, "weak"
   * the outer two, and "none" everything.
   */
  strength: '' | 'medium' | 'weak' | 'none';
}

/**
 * Takes the signal strength in dBm, which is negative and stronger the closer it is to 0. Lower
 * bounds are inclusive: -30 gives '', -31 and -70 "medium", -71 and -90 "weak", -91 "none". NaN
 * fails every comparison and ends as "none" too.
 */
export const signalStrength = (rssi: number): FoundNetwork['strength'] =>
  rssi >= -30 ? '' : rssi >= -70 ? 'medium' : rssi >= -90 ? 'weak' : 'none';

/**
 * Lets the user choose the Wi-Fi network for a new device. Projected content stands beside the scan
 * button.
 */
@Component({
  selector: 'ui-network-list',
  imports: [IonButton, IonIcon, IonList, IonSpinner, Row, TranslatePipe],
  template: `
    <div>
      <ng-content />
      <ion-button color="light" (click)="scanTapped.emit()">
        <ion-icon
          slot="start"
          aria-hidden="true"
          [class.turning]="isScanning()"
          [icon]="icons.refreshOutline"
        />
        {{ 'NetworkList.scan' | translate }}
      </ion-button>
    </div>
    @if (networks().length) {
      <ion-list>
        @for (network of networks(); track network.ssid) {
          @let isChosen = network.ssid === selectedSsid();
          <ui-row
            opens="action"
            [icon]="isChosen ? icons.radioButtonOn : icons.ellipseOutline"
            [iconLabel]="isChosen ? ('NetworkList.chosen' | translate) : undefined"
            [label]="network.ssid"
            (click)="chosen.emit(network.ssid)"
          >
            <svg slot="end" viewBox="0 0 24 24" aria-hidden="true" [class]="network.strength">
              <path class="outer" d="M2.6 9.6a13.3 13.3 0 0 1 18.8 0" />
              <path class="middle" d="M5.8 12.9a8.8 8.8 0 0 1 12.4 0" />
              <path d="M8.9 16.1a4.4 4.4 0 0 1 6.2 0" />
              <path d="M12 19.4v.01" />
            </svg>
          </ui-row>
        }
      </ion-list>
    } @else if (isScanning()) {
      <p class="quiet" role="status">
        <ion-spinner aria-hidden="true" />
        {{ 'NetworkList.scanning' | translate }}
      </p>
    }
  `,
  styles: `
    div {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-2);
      margin: var(--space-6) 0 var(--space-2);
    }
    .turning {
      animation: turn 1.2s linear infinite;
    }
    @keyframes turn {
      to {
        rotate: 1turn;
      }
    }
    p {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: center;
      gap: var(--space-2);
      margin: var(--space-6) 0;
      text-align: center;
    }
    svg {
      width: 26px;
      margin: 0;
      fill: none;
      stroke: var(--text-quiet);
      stroke-width: 2.4;
      stroke-linecap: round;
    }
    .medium .outer,
    .weak .outer,
    .weak .middle,
    .none path {
      opacity: 0.3;
    }
    @media (prefers-reduced-motion: reduce) {
      .turning {
        animation: none;
      }
    }
  `,
})
export class NetworkList {
  readonly networks = input.required<readonly FoundNetwork[]>();
  /**
   * Compared with each name exactly; undefined leaves all rows unchosen.
   */
  readonly selectedSsid = input<string>();
  /**
   * Turns the icon of the button, which can still be tapped meanwhile.
   */
  readonly isScanning = input(false);
  /**
   * Also emits when the chosen row is tapped again.
   */
  readonly chosen = output<string>();
  readonly scanTapped = output();
  protected readonly icons = { ellipseOutline, radioButtonOn, refreshOutline };
}
