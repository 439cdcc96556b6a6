import { inject, Service, signal } from '@angular/core';
import { EventsService } from '../core/events.service';
import { HomeRecords } from '../core/homes/home-records';
import { recordList } from '../core/homes/record-list';
import { HomeRoomGroup, Room } from '../core/model/home';
import { Err, Ok } from '../core/model/http-error';
import { undefinedOnTimeout } from '../core/pages/exclusive-request';
import { answerOf } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { derivedFrom } from '../core/rest/schema';

/** The rooms of the home in use with their types, of which the home's devices tell nothing. */
@Service()
export class HomeRooms {
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly records = inject(HomeRecords);

  /** The home as the cloud lists it; undefined while there is none. */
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

  /** Reads them anew; nothing of another home stays. */
  reload() {
    const home = this.home();
    if (home && home.home_id !== this.records.home()) {
      this.home.set(undefined);
      this.list.reset();
    }
    this.list.load();
  }

  /** Changes what is given; the rest stays as others may have changed it meanwhile. */
  async save(
    id: string,
    changes: { name: string | undefined; room_type: string | undefined },
    ok: Ok,
    err: Err,
  ) {
    const { name = '', room_type = '' } = (await this.loadNewest(id)) ?? {};
    const room = { name: changes.name ?? name, room_type: changes.room_type ?? room_type };
    const onSaved = (answer: unknown) => {
      this.applyChange(id, room);
      ok(answer);
    };
    this.ds.postEditRoom({ room: id, ...room }, onSaved, err);
  }

  private async loadNewest(id: string): Promise<Room | undefined> {
    const homes = await undefinedOnTimeout(
      answerOf<HomeRoomGroup[]>((ok, err) => this.ds.background.getUserRooms(ok, err, false)),
    );
    const rooms = homes?.flatMap((home) => home.rooms) ?? [];
    return rooms.find(({ _id }) => _id === id) ?? this.list.find(id);
  }

  /** The cloud has agreed to these changes of a room; without changes it was deleted. */
  applyChange(id: string, changes?: Pick<Room, 'name' | 'room_type'>) {
    this.list.change(id, changes);
    this.records.change('rooms', id, changes && { room_name: changes.name });
    this.events.publish('room-changed');
  }
}
