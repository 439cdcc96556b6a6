/*
 * Builds a `SetTopBox` whose codeset, channel numbers, reminders and favourites each come from a
 * cloud request of their own. The appliance record from the home's records supplies the keys for
 * the codeset and the channel map. The box gets functions rather than values, so it reads the
 * current state with each call. `inject` is called directly, so this needs an injection context.
 */
import { inject } from '@angular/core';
import { HomeRecords } from '../../core/homes/home-records';
import { ChannelMeta, Airing, ProviderChannelMap } from '../../core/model/guide';
import { Codeset } from '../../core/model/infrared';
import { undefinedOnTimeout } from '../../core/pages/undefined-on-timeout';
import { whenLoaded } from '../../core/pages/when-loaded';
import { CloudData, cloudData } from '../../core/pages/cloud-data';
import { cloudDataFor } from '../../core/pages/cloud-data-for';
import { DataService } from '../../core/rest/data.service';
import { FavouriteProgramme, SetTopBox } from './set-top-box';

/** Creates a `SetTopBox` for an appliance of the current home, and keeps it up to date. */
export function homeSetTopBox(id: string, meta: ChannelMeta): SetTopBox {
  const ds = inject(DataService).background;
  const records = inject(HomeRecords);
  const appliance = () => records.find('remotes', id);

  // The key is undefined while the record is missing, but an empty string when the record names no
  // codeset.
  const codesets = cloudDataFor<Codeset[] | null>(
    () => appliance() && (appliance()?.remote_codeset ?? ''),
    (codeset, ok, err) => ds.getRemoteFromDb(codeset, (found) => ok(found), err, false),
  );
  // May answer twice: from the cache, then from the cloud.
  const providerMap = cloudDataFor<ProviderChannelMap>(
    () => appliance() && (appliance()?.stb_provider_id ?? ''),
    (provider, ok, err) => (provider ? ds.getProviderMap(provider, ok, err, false) : err()),
  );
  // Reminders without a `upid` are dropped.
  const reminders = cloudData<readonly Airing[]>((ok, err) =>
    ds.getReminders(id, (found) => ok(found.flatMap(({ upid }) => upid ?? [])), err, false),
  );
  const favourites = cloudData<readonly FavouriteProgramme[]>((ok, err) =>
    ds.getFavPrograms('info', (found) => ok(found as FavouriteProgramme[]), err, false),
  );
  const loadRemote = loadWithRetry(codesets);
  const loadNumbers = loadWithRetry(providerMap);
  return new SetTopBox({
    id,
    meta,
    appliances: () => records.remotes.value()?.appliances ?? [],
    appliance,
    // Undefined while nothing is loaded, and also when the list is null or empty.
    codeset: () => codesets.value()?.[0],
    providerMap: providerMap.value,
    reminders,
    favourites,
    whenRemoteLoaded: () => undefinedOnTimeout(loadRemote()),
    // Waits for both without the time limit that `whenRemoteLoaded` has.
    whenReady: () => Promise.all([loadRemote(), loadNumbers()]),
  });
}

/** Returns a function that waits for the data; it retries once after a failure. */
function loadWithRetry(data: CloudData<unknown>) {
  const whenSettled = whenLoaded(data);
  return async () => {
    await whenSettled();
    if (data.status() !== 'failed') return;
    data.load();
    // A second failure is not reported to the caller, who must check the data itself.
    await whenSettled();
  };
}
