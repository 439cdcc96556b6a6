import { inject } from '@angular/core';
import { HomeConnection } from '../core/devices/home-connection';
import { HomeRecords } from '../core/homes/home-records';
import { LocalService } from '../core/storage/local.service';

/** Requests the home's devices and connects to the broker while the code of the first page is loading. */
export function prefetchHome() {
  const connection = inject(HomeConnection);
  const local = inject(LocalService);
  const records = inject(HomeRecords);
  if (!local.getUser().homes?.length) return;
  // Assumed to be online until a request fails.
  local.setInternetStatus('online');
  void local.storeTokenInVar().then(() => {
    if (!local.getToken()) return;
    connection.open();
    records.prefetch(['devices']);
  });
}
