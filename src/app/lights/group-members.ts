/*
 * Splits the given switches into reachable and unreachable ones and renders a titled list for
 * each, leaving out a list without members. A member is marked as on, visually and for screen
 * readers, only in the reachable list. The split is computed from the input, so the component
 * holds no state of its own.
 */
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LiveSwitch } from '../core/devices/live-device';

/** Lists the members of a group by reachability and marks those that are on. */
@Component({
  selector: 'lights-group-members',
  imports: [TranslatePipe],
  template: `
    @for (list of lists(); track list.title) {
      @if (list.members.length) {
        <h2 class="section-heading">{{ list.title | translate }}</h2>
        <ul>
          @for (member of list.members; track member) {
            <li [class.on]="list.isOnline && member.on()">
              <i class="flaticon-Lights"></i>
              {{ member.record()?.name }}
              @if (list.isOnline && member.on()) {
                <span class="spoken">{{ 'SwitchTile.on' | translate }}</span>
              }
            </li>
          }
        </ul>
      }
    }
  `,
  styles: `
    ul {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(max(100px, 6em), 1fr));
      gap: var(--gap-tiles);
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: var(--space-2);
      min-height: 84px;
      padding: var(--space-2);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
      font: var(--type-small);
      text-align: center;
      overflow-wrap: anywhere;
    }
    i {
      font-size: 26px;
      color: var(--text-quiet);
    }
    .on {
      background: var(--surface-lit);
      color: var(--text-on-lit);

      i {
        color: inherit;
      }
    }
    .spoken {
      position: absolute;
      clip-path: inset(50%);
    }
  `,
})
export class GroupMembers {
  readonly members = input<readonly LiveSwitch[]>([]);

  protected readonly lists = computed(() => {
    // `Object.groupBy` creates no key for a group without entries, so the defaults are needed:
    // with three reachable members, `offline` would otherwise be undefined and the template's
    // `length` check would fail.
    const { online = [], offline = [] } = Object.groupBy(this.members(), ({ device }) =>
      device.isOnlineViaBroker() ? 'online' : 'offline',
    );
    // Reachable members come first. `isOnline` travels with each list so that an unreachable
    // switch whose `on()` is still true does not look lit.
    return [
      { title: 'ColorPickerPage.availableDevices', members: online, isOnline: true },
      { title: 'ColorPickerPage.unreachableDevices', members: offline, isOnline: false },
    ];
  });
}
