/*
 * Draws a dashed ring for 'none', a Wi-Fi icon for 'lan' and nothing for other values. Neither
 * sign has visible text, so each gets the image role and a translated label for screen readers.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { wifi } from 'ionicons/icons';
import { Reachability } from '../core/devices/live-device';

/** Stands beside a device's name while it is unreachable, or reachable on the LAN only. */
@Component({
  selector: 'ui-reachability-sign',
  imports: [IonIcon, TranslatePipe],
  template: `
    @if (reachability() === 'none') {
      <i
        class="dashed-ring turning"
        role="img"
        [attr.aria-label]="'SwitchTile.unreachable' | translate"
      ></i>
    } @else if (reachability() === 'lan') {
      <ion-icon role="img" [icon]="wifi" [attr.aria-label]="'SwitchTile.lanOnly' | translate" />
    }
  `,
  styles: `
    .dashed-ring,
    ion-icon {
      margin-inline-start: 4px;
      vertical-align: -1px;
      color: var(--quiet);
    }
  `,
})
export class ReachabilitySign {
  /**
   * Required, so a parent cannot forget it and show an unreachable device without a sign.
   */
  readonly reachability = input.required<Reachability>();
  /**
   * Templates see only members of the class, not imports.
   */
  protected readonly wifi = wifi;
}
