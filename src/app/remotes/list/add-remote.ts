/*
 * Returns a function that takes a home's id, requests that home's rooms and devices and hands the
 * answer to open, which either offers a purchase or pushes a setup page. remoteAdder calls inject
 * itself, so it has to run in an injection context such as a field initializer; the function it
 * returns can be called later.
 */
import { inject } from '@angular/core';
import { brandNames } from '../../core/brand/environment';
import { askFirst } from '../../core/dialogs/confirm-then';
import { HelpService } from '../../core/help/help.service';
import { RoomsDeviceList } from '../../core/model/device';
import { oneRequest } from '../../core/pages/attempts';
import { NavService } from '../../core/pages/nav.service';
import { DataService } from '../../core/rest/data.service';
import { groupsOf, infosOf } from './home-devices';

/** Opens the setup of a new appliance; a home without rooms and devices has nothing that could reach it. */
export function remoteAdder(from: 'RemotePage' | 'DisplayIrAppsPage') {
  const ask = askFirst();
  const ds = inject(DataService);
  const help = inject(HelpService);
  const navCtrl = inject(NavService);
  const brand = brandNames().owner;
  const lookUp = oneRequest();

  const open = (home_id: string, list: RoomsDeviceList) => {
    // The answer may come after the user has left the page, and then nothing opens.
    if (!navCtrl.isAt(from)) return undefined;
    const { rooms = [], other_devices = [] } = list;
    // Both lists must be empty: a home with one room and no devices still goes on to the setup.
    if (!rooms.length && !other_devices.length)
      return ask(
        {
          head: 'AddRemote.noDevices',
          text: 'AddRemote.noDevicesText',
          ok: 'AddRemote.buyNow',
          values: { brand },
        },
        () => help.goToWuboBuyNow(),
      );
    const record = { home_id, items: groupsOf(list), devicesInfo: infosOf(list) };
    return from === 'RemotePage'
      ? navCtrl.push('CreateIrAppPage_X', { ...record, remotes_tab: true })
      : navCtrl.push('CreateIrAppPage', record);
  };

  return (home: string) =>
    lookUp.send<RoomsDeviceList>(
      (ok, err) => ds.getSboards(home, ok, err, false, 'room,swappliance,wubodevice'),
      (list) => open(home, list),
    );
}
