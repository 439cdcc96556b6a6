/*
 * Finds the remotes of one type in one room among the home's records and opens the page of one of
 * them. `remoteOpener` has to be called in an injection context; the action it returns can run
 * later.
 */
import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { homeRecords } from '../core/homes/home-records';
import { applianceTypeName } from '../core/infrared/appliance-types';
import { blasterOf } from '../core/infrared/key-signal';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { whenLoaded } from '../core/pages/when-loaded';
import { NavService } from '../core/pages/nav.service';
import { pickOne } from '../ui/prompts/pick-one';

/** Remotes change rarely, and their list is cached. */
const maxAgeMs = 5 * 60_000;

/**
 * Opens the remote control for a type of appliance in a room; the user chooses if there are
 * several.
 */
export function remoteOpener() {
  const navCtrl = inject(NavService);
  const say = inject(Say);
  const pick = pickOne();
  const loadRemotes = whenLoaded(homeRecords(['remotes'], maxAgeMs).remotes);

  return exclusiveAction(async (type: string, { room_id }: { room_id: string }) => {
    const remotes = await loadRemotes();
    if (!remotes) return say.toast('common.notLoaded');
    // A remote without a room has no id to compare and drops out here.
    const inRoom = remotes.appliances.filter(
      (remote) => remote.type === type && remote.room_id?._id === room_id,
    );
    const [first, ...others] = inRoom;
    const values = { type: say.translate(applianceTypeName(type)) };
    if (!first)
      return say.alert('SwitchesInRoomPage.notAvailable', 'SwitchesInRoomPage.noRemote', values);
    const head = say.translate('SwitchesInRoomPage.select', values);
    const question = { head, ok: 'SwitchesInRoomPage.go', chosen: first };
    const choices = inRoom.map((value) => ({ label: value.name, value }));
    // With a single match nobody is asked. With two or more, the first is preselected, and a
    // prompt that returns nothing ends the action silently.
    const chosen = others.length ? await pick(question, choices) : first;
    if (!chosen) return undefined;
    // Checked only after the choice, so a remote without a blaster is still listed and is
    // explained when chosen.
    if (!blasterOf(chosen)) return say.alert('common.sorry', 'SwitchesInRoomPage.pairedDeleted');
    return navCtrl.push('RealRemotePage_X', { id: chosen._id });
  });
}
