/*
 * Looks up the codeset of a remote and shows a note if it has a POWER key but no separate key for
 * the chosen direction. The lookup depends on `remote` alone; switching `on` only checks the
 * loaded keys again.
 */
import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { airConditionerType } from '../core/infrared/appliance-types';
import { keysOf } from '../core/infrared/key-signal';
import { Codeset, IrAppliance } from '../core/model/infrared';
import { cloudDataFor } from '../core/pages/cloud-data-for';
import { DataService } from '../core/rest/data.service';

/** Warns that "Power On" or "Power Off" may do the opposite: most remotes have one key for both. */
@Component({
  selector: 'scenes-power-key-note',
  imports: [TranslatePipe],
  template: `
    @if (isToggle()) {
      <p class="quiet">
        {{ (on() ? 'AppsForScenePage.oneKeyOn' : 'AppsForScenePage.oneKeyOff') | translate }}
      </p>
    }
  `,
  styles: `
    p {
      margin: 0;
      padding: 0 var(--space-4) var(--space-3);
      font: var(--type-small);
    }
  `,
})
export class PowerKeyNote {
  readonly remote = input.required<IrAppliance>();
  /** Whether "Power On" is chosen. */
  readonly on = input(false);

  private readonly ds = inject(DataService).background;
  private readonly codesets = cloudDataFor<Codeset[] | null>(
    () => {
      const { type, remote_codeset } = this.remote();
      // An air conditioner yields undefined in place of an id, as does a remote without a codeset.
      return type === airConditionerType ? undefined : (remote_codeset ?? undefined);
    },
    (id, ok, err) => this.ds.getRemoteFromDb(id, (found) => ok(found), err, false, true),
  );
  /**
   * With the keys POWER and POWER OFF, the note appears when `on` is true, since POWER ON is
   * missing, and disappears when it is false. Without a loaded codeset `keysOf` receives
   * undefined.
   */
  protected readonly isToggle = computed(() => {
    const keys = keysOf(this.codesets.value()?.[0]);
    return !!keys.POWER && !keys[this.on() ? 'POWER ON' : 'POWER OFF'];
  });
}
