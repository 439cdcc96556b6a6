/*
 * Shows a modal with one line per row, the switch name beside the room name, or a message when
 * there are no rows. The opener passes a dictionary key for the title and a function for the rows.
 * A computed signal calls that function, and its result feeds both the empty check and the gradual
 * rendering, which draws more rows when the end marker is approached.
 */
import { Component, computed, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { ListEnd, scrollRows } from '../ui/scroll-rows';
import { ModalHeader } from '../ui/modal-header';
import { SwitchRow } from './switches-by-status';

/** Lists appliances with their rooms. */
@Component({
  selector: 'page-device-statuses-list',
  imports: [IonContent, IonItem, IonList, ListEnd, ModalHeader, TranslatePipe],
  template: `
    <ui-modal-header [title]="title() | translate" />
    <ion-content>
      @if (rows().length) {
        <div class="group-heading columns">
          <span>{{ 'DeviceStatusesListPage.applianceName' | translate }}</span>
          <span>{{ 'DeviceStatusesListPage.roomName' | translate }}</span>
        </div>
        <ion-list>
          @for (row of rendered.rows(); track $index) {
            <ion-item>
              <div class="columns">
                <span>{{ row.switchName }}</span> <span class="quiet">{{ row.roomName }}</span>
              </div>
            </ion-item>
          }
        </ion-list>
        @if (rendered.hasMore()) {
          <ui-list-end (approached)="rendered.renderMore()" />
        }
      } @else {
        <p class="quiet">{{ 'DeviceStatusesListPage.empty' | translate }}</p>
      }
    </ion-content>
  `,
  styles: `
    .columns {
      display: grid;
      grid-template-columns: 3fr 2fr;
      gap: var(--space-3);
      width: 100%;
      overflow-wrap: anywhere;
    }
    .group-heading {
      padding-inline: var(--space-4);
    }
    p {
      text-align: center;
    }
  `,
})
export class DeviceStatusesListPage {
  /** Dictionary key. */
  readonly title = input.required<string>();
  /** Returns the current rows. */
  readonly details = input.required<() => SwitchRow[]>();
  /**
   * The first call reads the input, the second runs the function that it holds. Signals read by
   * that function are tracked here, so the list can change while the modal is open.
   */
  protected readonly rows = computed(() => this.details()());
  /**
   * Takes the signal itself, not its current array, so that later changes of the rows can be
   * followed.
   */
  protected readonly rendered = scrollRows(this.rows);
}
