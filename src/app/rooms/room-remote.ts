/*
 * Loads the home's infrared appliances on each call, keeps those of the wanted type and room, and
 * opens the remote of one. The devices' info is supplied by the caller and passed on unchanged to
 * `remoteVisit`, which provides the state for the page.
 */
import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { remoteVisit } from '../core/infrared/remote-visit';
import { DeviceInfo } from '../core/model/device';
import { IrAppliance, IrAppliances } from '../core/model/infrared';
import { oneRequest } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { pickOne } from '../ui/ask/pick-one';

/** Opens the remote control of a kind of appliance in a room; several are there to choose from. */
export function remoteOpener() {
  const ds = inject(DataService);
  const navCtrl = inject(NavService);
  const say = inject(Say);
  const pick = pickOne();
  const lookUp = oneRequest();

  const open = (appliance: IrAppliance, devicesInfo: Record<string, DeviceInfo>) => {
    const visit = remoteVisit(appliance, 'online', devicesInfo);
    // Without a visit there is nothing to hand to the page, so the user gets an explanation
    // instead.
    if (visit) void navCtrl.push('RealRemotePage_X', visit);
    else say.alert('common.sorry', 'SwitchesInRoomPage.pairedDeleted');
  };

  return (
    type: string,
    room: { room_id: string; def: string },
    devicesInfo: Record<string, DeviceInfo>,
  ) => {
    const found = async ({ appliances }: IrAppliances) => {
      // Both type and room have to match exactly; an appliance without a room is skipped.
      const here = appliances.filter(
        (one) => one.type === type && one.room_id?._id === room.room_id,
      );
      const [first, ...others] = here;
      if (!first)
        return say.alert('SwitchesInRoomPage.notAvailable', 'SwitchesInRoomPage.noRemote', {
          type,
        });
      const question = {
        head: say.text('SwitchesInRoomPage.select', { type }),
        ok: 'SwitchesInRoomPage.go',
        chosen: first,
      };
      const choices = here.map((value) => ({ label: value.name, value }));
      // `others` serves only to tell one match from several: two matches lead to a question, one
      // is opened directly.
      const chosen = others.length ? await pick(question, choices) : first;
      // Nothing happens if the prompt returns no choice.
      if (chosen) open(chosen, devicesInfo);
    };
    lookUp.send<IrAppliances>((ok, err) => ds.getIrAppliances(room.def, ok, err), found);
  };
}
