import { inject } from '@angular/core';
import { HomeRecords } from '../../core/homes/home-records';
import { ChannelMeta, Programme, ProviderChannelMap } from '../../core/model/guide';
import { Codeset } from '../../core/model/infrared';
import { soon } from '../../core/pages/attempts';
import { known } from '../../core/pages/known';
import { CloudData, cloudData } from '../../core/pages/cloud-data';
import { cloudDataFor } from '../../core/pages/cloud-data-for';
import { DataService } from '../../core/rest/data.service';
import { FavouriteProgramme, GuideBox } from './guide-box';

/** A set-top box of the home in use; its codes and its provider's numbers follow its record. */
export function homeBox(id: string, meta: ChannelMeta): GuideBox {
  const ds = inject(DataService).background;
  const records = inject(HomeRecords);
  const appliance = () => records.find('remotes', id);

  const codesets = cloudDataFor<Codeset[] | null>(
    () => appliance() && (appliance()?.remote_codeset ?? ''),
    (codeset, ok, err) => ds.getRemoteFromDb(codeset, (found) => ok(found), err, false),
  );
  // It answers a second time when the phone's own copy is old.
  const map = cloudDataFor<ProviderChannelMap>(
    () => appliance() && (appliance()?.stb_provider_id ?? ''),
    (provider, ok, err) => (provider ? ds.getProviderMap(provider, ok, err, false) : err()),
  );
  const reminders = cloudData<readonly Programme[]>((ok, err) =>
    ds.getReminders(id, (found) => ok(found.flatMap(({ upid }) => upid ?? [])), err, false),
  );
  const favourites = cloudData<readonly FavouriteProgramme[]>((ok, err) =>
    ds.getFavPrograms('info', (found) => ok(found as FavouriteProgramme[]), err, false),
  );
  return new GuideBox({
    id,
    meta,
    appliances: () => records.remotes.value()?.appliances ?? [],
    appliance,
    codeset: () => codesets.value()?.[0],
    map: map.value,
    reminders,
    favourites,
    hasRemote: arrivalOf(codesets),
    hasNumbers: arrivalOf(map),
  });
}

/** Waits for what a tap needs, but not for long; what could not be read is tried again. */
function arrivalOf(read: CloudData<unknown>) {
  const come = known(read);
  const insist = async () => {
    await come();
    if (read.status() !== 'failed') return;
    read.load();
    await come();
  };
  return () => soon(insist());
}
