import { computed, inject } from '@angular/core';
import { homeRecords } from '../../core/homes/home-records';
import { shownRecord } from '../../core/homes/shown-record';
import { keysOf, toRemoteControl } from '../../core/infrared/key-signal';
import { HttpErrorObject } from '../../core/model/http-error';
import { Codeset } from '../../core/model/infrared';
import { cloudDataFor } from '../../core/pages/cloud-data-for';
import { pageParams } from '../../core/pages/page-params';
import { DataService } from '../../core/rest/data.service';

/**
 * The remote of the appliance that a page was opened for: its record and its codes of today, also when
 * another remote is chosen for it meanwhile. `missing` hears when there are no codes for it.
 */
export function shownRemote(
  page: 'RealRemotePage' | 'ExtraButtonsPage',
  onMissingCodeset: (failure: HttpErrorObject) => void = () => undefined,
) {
  const ds = inject(DataService);
  const params = pageParams(page);
  // On every entry: what was chosen or deleted elsewhere must not go on sending.
  const records = homeRecords(['remotes']);
  const appliance = shownRecord(page, 'remotes', () => params()?.id);
  const id = computed(() => appliance()?._id);
  /** Undefined until the appliance is known. */
  const codesetId = computed(() => id() && (appliance()?.remote_codeset ?? ''));

  const codesets = cloudDataFor<Codeset[] | null>(codesetId, (key, ok, err) =>
    ds.getRemoteFromDb(
      key,
      (found) => ok(found),
      (failure = { status: 0 }) => {
        onMissingCodeset(failure);
        err(failure);
      },
    ),
  );
  const codeset = computed(() => codesets.value()?.[0]);

  return {
    records,
    appliance,
    id,
    codesetId,
    codesets,
    codeset,
    /** What its keys send, by their names. */
    keys: computed(() => keysOf(codeset())),
    /** The remote in the hand; nothing before its codes are there. */
    control: () => {
      const [record, set] = [appliance(), codeset()];
      return record && set && toRemoteControl(record, codesetId() ?? '', set);
    },
  };
}
