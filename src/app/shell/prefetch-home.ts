import { inject } from '@angular/core';
import { HomeConnection } from '../core/devices/home-connection';
import { HomeRecords } from '../core/homes/home-records';
import { LocalService } from '../core/storage/local.service';

/**
 * Asks the cloud for what the home holds, and the broker for its devices, while the code of the first
 * screen still loads: it is what people open the application for.
 */
export function prefetchHome() {
  const connection = inject(HomeConnection);
  const local = inject(LocalService);
  const records = inject(HomeRecords);
  if (!local.getUser().homes?.length) return;
  // Until the first look has come to nothing, the cloud counts as there.
  local.setInternetStatus('online');
  void local.storeTokenInVar().then(() => {
    if (!local.getToken()) return;
    connection.open();
    records.prefetch(['devices']);
  });
}
