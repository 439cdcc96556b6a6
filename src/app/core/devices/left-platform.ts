import { inject } from '@angular/core';
import { CacheStoreService } from '../storage/cache-store.service';

/** Storage key: the device was removed from its vendor's platform, but not yet from the cloud. */
export const leftPlatformKey = (wd_id: string) => `left_platform_${wd_id}`;

/**
 * Returns a function to call when a device was added: a later deletion must remove it from its vendor's
 * platform again.
 */
export function leftPlatformReset(): (wd_id: string) => void {
  const cache = inject(CacheStoreService);
  return (wd_id) =>
    void cache
      .clearCache([leftPlatformKey(wd_id)])
      .catch((error: unknown) =>
        console.error('The mark of its removal from the vendor was not cleared', error),
      );
}
