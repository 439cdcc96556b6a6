import { inject, Service, signal } from '@angular/core';
import { EventsService } from '../core/events.service';
import { isEditSaved } from '../core/records/create-once';
import { HomeRecords } from '../core/homes/home-records';
import { recordList } from '../core/homes/record-list';
import { HomeRoomGroup, Room } from '../core/model/home';
import { Request } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { derivedFrom } from '../core/rest/schema';

type RoomContent = Pick<Room, 'name' | 'room_type'>;
export type RoomChanges = Partial<RoomContent>;

/** The rooms of the current home with their types, which the home's device list lacks. */
@Service()
export class HomeRooms {
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly records = inject(HomeRecords);

  /** The home as the cloud lists it; undefined if it is not in the list. */
  readonly home = signal<HomeRoomGroup | undefined>(undefined);
  readonly list = recordList<Room>((ok, err) =>
    this.ds.background.getUserRooms(
      (homes) => {
        const home = homes.find(({ home_id }) => home_id === this.records.home());
        this.home.set(home);
        ok(derivedFrom(homes, home?.rooms ?? []));
      },
      err,
      false,
    ),
  );

  /** Reloads the list, and resets it first if it belongs to another home. */
  reload() {
    const home = this.home();
    if (home && home.home_id !== this.records.home()) {
      this.home.set(undefined);
      this.list.reset();
    }
    this.list.load();
  }

  /** Fields without a change keep their newest value, which another phone may have set. */
  save(id: string, changes: RoomChanges): Request<RoomContent> {
    const save = this.list.save<RoomContent>(id, {
      build: ({ name, room_type }) => ({ name, room_type, ...changes }),
      send: (cloud, room, ...callbacks) => cloud.postEditRoom({ room: id, ...room }, ...callbacks),
      isSaved: isEditSaved,
    });
    return (ok, err) =>
      save((room) => {
        this.applyChange(id, room);
        ok(room);
      }, err);
  }

  /** Applies a saved change to all copies of the room; without changes the room was deleted. */
  applyChange(id: string, changes?: RoomContent) {
    this.list.change(id, changes);
    this.records.change('rooms', id, changes && { room_name: changes.name });
    this.events.publish('room-changed');
  }
}
