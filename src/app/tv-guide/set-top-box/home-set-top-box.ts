import { inject } from '@angular/core';
import { HomeRecords } from '../../core/homes/home-records';
import { ChannelMeta, Airing, ProviderChannelMap } from '../../core/model/guide';
import { Codeset } from '../../core/model/infrared';
import { undefinedOnTimeout } from '../../core/pages/exclusive-request';
import { whenLoaded } from '../../core/pages/when-loaded';
import { CloudData, cloudData } from '../../core/pages/cloud-data';
import { cloudDataFor } from '../../core/pages/cloud-data-for';
import { DataService } from '../../core/rest/data.service';
import { FavouriteProgramme, SetTopBox } from './set-top-box';

/** A set-top box of the home in use; its codes and its provider's numbers follow its record. */
export function homeSetTopBox(id: string, meta: ChannelMeta): SetTopBox {
  const ds = inject(DataService).background;
  const records = inject(HomeRecords);
  const appliance = () => records.find('remotes', id);

  const codesets = cloudDataFor<Codeset[] | null>(
    () => appliance() && (appliance()?.remote_codeset ?? ''),
    (codeset, ok, err) => ds.getRemoteFromDb(codeset, (found) => ok(found), err, false),
  );
  // It answers a second time when the phone's own copy is old.
  const providerMap = cloudDataFor<ProviderChannelMap>(
    () => appliance() && (appliance()?.stb_provider_id ?? ''),
    (provider, ok, err) => (provider ? ds.getProviderMap(provider, ok, err, false) : err()),
  );
  const reminders = cloudData<readonly Airing[]>((ok, err) =>
    ds.getReminders(id, (found) => ok(found.flatMap(({ upid }) => upid ?? [])), err, false),
  );
  const favourites = cloudData<readonly FavouriteProgramme[]>((ok, err) =>
    ds.getFavPrograms('info', (found) => ok(found as FavouriteProgramme[]), err, false),
  );
  return new SetTopBox({
    id,
    meta,
    appliances: () => records.remotes.value()?.appliances ?? [],
    appliance,
    codeset: () => codesets.value()?.[0],
    providerMap: providerMap.value,
    reminders,
    favourites,
    whenRemoteLoaded: waitWithRetry(codesets),
    whenNumbersLoaded: waitWithRetry(providerMap),
  });
}

/** Waits for what a tap needs, but not for long; what could not be read is tried again. */
function waitWithRetry(data: CloudData<unknown>) {
  const whenSettled = whenLoaded(data);
  const loadWithRetry = async () => {
    await whenSettled();
    if (data.status() !== 'failed') return;
    data.load();
    await whenSettled();
  };
  return () => undefinedOnTimeout(loadWithRetry());
}
