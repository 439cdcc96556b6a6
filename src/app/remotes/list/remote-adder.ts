/*
 * Returns an action that waits for the home's devices and then opens the setup page belonging to
 * `from`, or offers a purchase if the home has neither rooms nor devices. remoteAdder injects
 * services and so has to be called in an injection context; the action itself can run later.
 */
import { inject } from '@angular/core';
import { brandNames } from '../../core/brand/environment';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { Say } from '../../core/dialogs/say.service';
import { HelpService } from '../../core/utils/help.service';
import { homeRecords } from '../../core/homes/home-records';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { whenLoaded } from '../../core/pages/when-loaded';
import { NavService } from '../../core/pages/nav.service';

/** Devices rarely change, and changes made on this phone reload them. */
const maxAgeMs = 60_000;

/** Starts the setup of a new appliance; without any room or device it offers to buy one instead. */
export function remoteAdder(from: 'RemotePage' | 'DisplayIrAppsPage') {
  const confirm = confirmDialog();
  const help = inject(HelpService);
  const navCtrl = inject(NavService);
  const say = inject(Say);
  const brand = brandNames().owner;
  const whenDevicesLoaded = whenLoaded(homeRecords(['devices'], maxAgeMs).devices);

  return exclusiveAction(async () => {
    const list = await whenDevicesLoaded();
    // Checked before the list, so that someone who has left the page does not get the toast
    // either.
    if (!navCtrl.isAt(from)) return undefined;
    // A missing list differs from an empty one: it says nothing about the home, so no purchase is
    // offered.
    if (!list) return say.toast('common.notLoaded');
    const { rooms = [], other_devices = [] } = list;
    if (!rooms.length && !other_devices.length) {
      const wantsToBuy = await confirm({
        head: 'RemoteAdder.noDevices',
        text: 'RemoteAdder.noDevicesText',
        ok: 'RemoteAdder.buyNow',
        values: { brand },
      });
      return wantsToBuy && help.goToWuboBuyNow();
    }
    return from === 'RemotePage'
      ? navCtrl.push('CreateIrAppPage_X', { remotes_tab: true })
      : navCtrl.push('CreateIrAppPage', {});
  });
}
