/*
 * Builds a function that lets the user pick a room from a sheet or create one through a prompt.
 * Rooms are kept between calls, so a choice reads them only when none have arrived yet. Both ways
 * of adding, from the sheet and from the question about a home without rooms, end in the same
 * prompt.
 */
import { inject } from '@angular/core';
import { add } from 'ionicons/icons';
import { AlertService } from '../../core/dialogs/alert.service';
import { askFirst } from '../../core/dialogs/confirm-then';
import { Say } from '../../core/dialogs/say.service';
import { validateNameForAlphaSpaces } from '../../core/help/values';
import { Room } from '../../core/model/home';
import { DataService } from '../../core/rest/data.service';
import { answerOf } from '../../core/requests';
import { pickInSheet } from './pick-in-sheet';

/**
 * Lets the user choose one of a home's rooms, or add one and choose it so. The rooms are read at
 * once, and again by a choice that finds none read; undefined when the user gave up.
 */
export function roomChoice(homeId: string) {
  const alert = inject(AlertService);
  const ask = askFirst();
  const ds = inject(DataService);
  const say = inject(Say);
  const sheet = pickInSheet();
  // Undefined means not read yet, an empty array means that the home has no rooms. The choice
  // below treats the two differently.
  let rooms: Room[] | undefined;

  const read = (loader: boolean) =>
    answerOf<Room[]>((ok, err) =>
      ds.getHomesRooms(homeId, (answer) => ok((rooms = answer.rooms)), err, loader),
    );
  // Reads ahead without the loader, so that the sheet can often open at once.
  void read(false);

  const pick = (known: Room[]) =>
    sheet<Room | 'new'>([
      ...known.map((room) => ({ label: room.name, value: room })),
      { label: say.text('RoomChoice.addNew'), icon: add, value: 'new' },
    ]);

  const create = (name: string) =>
    answerOf<Room>((ok, err) => {
      const room = { name, home: homeId, _id: homeId, room_type: 'bedroom' };
      const added = (answer: { room: Room }) => {
        say.toast('RoomChoice.added');
        // The new room joins the known ones, so the next choice offers it without another read.
        rooms = [...(rooms ?? []), answer.room];
        ok(answer.room);
      };
      ds.postCreateRoom(room, added, err);
    });

  const addOne = async () => {
    // The cast stops TypeScript from narrowing the variable to undefined, as it is assigned only
    // inside a callback.
    let created = undefined as ReturnType<typeof create> | undefined;
    const take = ({ room }: { room: string }) => {
      const name = room.trim();
      // The request starts here and its promise is kept for addOne to return. A refused name sets
      // nothing; one with wrong characters brings two messages, a blank one only the last.
      if (validateNameForAlphaSpaces(name)) return void (created = create(name));
      if (name) say.longToast('CreateRoomPage.noSpecial');
      say.toast('RoomChoice.invalid');
      return false;
    };
    const dialog = await alert.showPrompt(
      say.text('RoomChoice.add'),
      say.text('RoomChoice.enterName'),
      [{ name: 'room', type: 'text', placeholder: say.text('RoomChoice.name') }],
      say.text('common.cancel'),
      () => undefined,
      say.text('common.add'),
      take,
    );
    // Only once the dialog has closed is it certain whether a name was accepted.
    await dialog.onDidDismiss();
    return created;
  };

  return async (): Promise<Room | undefined> => {
    const known = rooms ?? (await read(true));
    if (known?.length) {
      const picked = await pick(known);
      return picked === 'new' ? addOne() : picked;
    }
    let added = undefined as ReturnType<typeof addOne> | undefined;
    // With no answer at all the user is not asked, and the result is undefined.
    if (known)
      await ask(
        { head: 'RoomChoice.none', text: 'RoomChoice.needed', ok: 'RoomChoice.add' },
        () => (added = addOne()),
      );
    return added;
  };
}
