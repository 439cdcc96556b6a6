import { computed, inject } from '@angular/core';
import { homeRecords } from '../../core/homes/home-records';
import { shownRecord } from '../../core/homes/shown-record';
import { keysOf, toRemoteControl } from '../../core/infrared/key-signal';
import { HttpErrorObject } from '../../core/model/http-error';
import { Codeset } from '../../core/model/infrared';
import { cloudDataFor } from '../../core/pages/cloud-data-for';
import { pageParams } from '../../core/pages/page-params';
import { DataService } from '../../core/rest/data.service';

/** The remote of the page's appliance; follows changes of its record and codeset. */
export function pageRemote(
  page: 'RealRemotePage' | 'ExtraButtonsPage',
  onMissingCodeset: (failure: HttpErrorObject) => void = () => undefined,
) {
  const ds = inject(DataService);
  const params = pageParams(page);
  // Reloaded on each entry: a remote that was replaced or deleted must not send any more.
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
    /** The codes to send, by key name. */
    keys: computed(() => keysOf(codeset())),
    /** What the infrared sender needs; undefined until the codeset is loaded. */
    control: () => {
      const record = appliance();
      const codes = codeset();
      return record && codes && toRemoteControl(record, codesetId() ?? '', codes);
    },
  };
}
