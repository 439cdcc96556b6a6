import { inject } from '@angular/core';
import { DeviceFeed } from '../devices/device-feed';
import { reachabilityCode, Road, roadOf } from '../devices/road';
import { soon } from '../pages/attempts';
import { LocalService } from '../storage/local.service';

/**
 * Finds the road that a remote's keys take to a blaster of this feed now. One that the cloud does not
 * reach is looked for first, for a few seconds.
 */
export function blasterRoad(feed: DeviceFeed) {
  const local = inject(LocalService);
  return async (blasterId: string): Promise<Road> => {
    const blaster = feed.device(blasterId);
    const road = () => {
      const { heard, answers } = blaster ?? {};
      return roadOf(reachabilityCode(local.getInternetStatus(), !!heard?.(), !!answers?.()), false);
    };
    // A look at a blaster that may have gone takes less time than a signal to it.
    if (road() !== 'cloud' && blaster) await soon(feed.search(blaster));
    return road();
  };
}
