/*
 * Prepares everything at the call and returns a function that runs the dialogs. That function gets
 * the rooms from the shared records or by a request, then shows them in an action sheet with an
 * entry for a new one. If the home has no rooms, a question leads to the name prompt instead.
 * Rooms created here are kept in `added`, so a later run of the same function offers them even if
 * its source does not list them yet.
 */
import { inject } from '@angular/core';
import { add } from 'ionicons/icons';
import { AlertService } from '../../core/dialogs/alert.service';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { Say } from '../../core/dialogs/say.service';
import { validateNameForAlphaSpaces } from '../../core/utils/values';
import { HomeRecords } from '../../core/homes/home-records';
import { createRoomOnce } from '../../core/homes/create-room-once';
import { Room } from '../../core/model/home';
import { DataService } from '../../core/rest/data.service';
import { answerOf } from '../../core/requests';
import { pickFromActionSheet } from './pick-from-action-sheet';

const maxAgeMs = 60_000;

/**
 * Lets the user choose one of a home's rooms or create a new one; resolves to undefined when they
 * cancel. Asks the cloud only if this home's rooms are not loaded yet.
 */
export function pickRoom(homeId: string) {
  // These calls need an injection context, so `pickRoom` belongs in a field initializer or
  // constructor; the returned function can run later.
  const alert = inject(AlertService);
  const ask = confirmDialog();
  const ds = inject(DataService);
  const records = inject(HomeRecords);
  const say = inject(Say);
  const sheet = pickFromActionSheet();
  const added: Room[] = [];
  const creation = createRoomOnce(homeId);
  // Not awaited: if there is still no value when the user opens the picker, `loadRooms` sends its
  // own request.
  records.refresh(['devices'], maxAgeMs);

  /** The room's type is not needed here. */
  const knownRooms = (): Room[] | undefined =>
    records.home() === homeId
      ? records.devices
          .value()
          ?.rooms.map(({ room_id: _id, room_name: name }) => ({ _id, name, room_type: '' }))
      : undefined;
  const fetchRooms = () =>
    answerOf<Room[]>((ok, err) => ds.getHomesRooms(homeId, ({ rooms }) => ok(rooms), err));

  async function loadRooms() {
    // An empty list from the records counts as known and causes no request; only undefined does.
    const known = knownRooms() ?? (await fetchRooms());
    // Avoids showing a room twice: with a and b known and b and c added, the list is a, b, c.
    const isNew = ({ _id }: Room) => !known?.some((room) => room._id === _id);
    return known && [...known, ...added.filter(isNew)];
  }

  const pickFrom = (known: Room[]) =>
    sheet<Room | 'new'>([
      ...known.map((room) => ({ label: room.name, value: room })),
      { label: say.translate('RoomChoice.addNew'), icon: add, value: 'new' },
    ]);

  const create = (name: string) =>
    answerOf<Room>((ok, err) => {
      const onCreated = (room: Room) => {
        say.toast('RoomChoice.added');
        added.push(room);
        ok(room);
      };
      // The prompt asks for a name only, so each room created here gets this type.
      creation.send({ name, room_type: 'bedroom' }, onCreated, err);
    });

  const promptForRoom = async () => {
    // Carries the name out of the submit handler. It stays empty when the user cancels, and then
    // nothing is created.
    let validName = '';
    const onSubmit = ({ room }: { room: string }) => {
      const name = room.trim();
      if (validateNameForAlphaSpaces(name)) {
        validName = name;
        return true;
      }
      if (name) say.longToast('CreateRoomPage.noSpecial');
      say.toast('RoomChoice.invalid');
      return false;
    };
    const dialog = await alert.showPrompt(
      say.translate('RoomChoice.add'),
      say.translate('RoomChoice.enterName'),
      [{ name: 'room', type: 'text', placeholder: say.translate('RoomChoice.name') }],
      say.translate('common.cancel'),
      () => undefined,
      say.translate('common.add'),
      onSubmit,
    );
    await dialog.onDidDismiss();
    return validName ? create(validName) : undefined;
  };

  return async (): Promise<Room | undefined> => {
    const known = await loadRooms();
    if (known?.length) {
      const picked = await pickFrom(known);
      return picked === 'new' ? promptForRoom() : picked;
    }
    // Undefined means that no list could be had, which differs from an empty one: only a home
    // without rooms leads to the question below.
    if (!known) return undefined;
    const question = { head: 'RoomChoice.none', text: 'RoomChoice.needed', ok: 'RoomChoice.add' };
    return (await ask(question)) ? promptForRoom() : undefined;
  };
}
