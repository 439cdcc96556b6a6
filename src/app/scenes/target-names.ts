/*
 * Finds the current names and rooms of action targets with up to three cloud readings: switches
 * with their rooms, remotes, and devices. A call of load() stores the actions and starts the
 * readings they need; the answers fill the maps in known, from which of() reads. Since known is a
 * computed signal, a template that calls of() updates as each answer arrives.
 */
import { computed, inject, Service, signal } from '@angular/core';
import { homeIndex, RoomEntry } from '../core/homes/home-index';
import { getSwitchesListFromRoomFormat } from '../core/help/devices';
import { ownId, remoteId } from '../core/help/own-id';
import { IrAppliances } from '../core/model/infrared';
import { SceneAction } from '../core/model/scene';
import { Reading, reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';

interface Named {
  _id: string;
  name: string;
}

/**
 * Drops null, undefined and empty ids and keeps the first of equal ones: ['a', null, 'a', 'b']
 * becomes ['a', 'b'].
 */
const distinct = (ids: (string | null | undefined)[]) => [
  ...new Set(ids.flatMap((id) => id || [])),
];
const byId = (list: Named[]) => new Map(list.map(({ _id, name }) => [_id, name]));

/** What the targets of a scene's actions are called now, and in which rooms they are. */
@Service({ autoProvided: false })
export class TargetNames {
  private readonly ds = inject(DataService);
  /**
   * Read once on creation, so an instance keeps asking for the same home.
   */
  private readonly home = inject(LocalService).getCurrentHome() ?? '';
  /**
   * A plain field, not a signal: the switches request reads it at the moment it is sent.
   */
  private actions: readonly SceneAction[] = [];

  private readonly switches = reading<{ switch_appliances: Named[]; rooms: Named[] }>((ok, err) => {
    const rooms = distinct(this.actions.map(({ room_id }) => room_id));
    this.ds.getSwitchesDetails(this.switchIds(), rooms, ok, err);
  });
  private readonly remotes = reading<IrAppliances>((ok, err) =>
    this.ds.getIrAppliances(this.home, ok, err),
  );
  private readonly devices = reading<RoomEntry[]>((ok, err) =>
    this.ds.getSboards(
      this.home,
      (list) => ok(getSwitchesListFromRoomFormat(list)),
      err,
      false,
      'room,swappliance,wubodevice',
    ),
  );

  /**
   * Before an answer the maps are merely empty, which looks like a missing target; of() therefore
   * checks the readings as well.
   */
  private readonly known = computed(() => {
    const { switch_appliances = [], rooms = [] } = this.switches.value() ?? {};
    const { devices, roomOf } = homeIndex(this.devices.value() ?? []);
    const appliances = this.remotes.value()?.appliances ?? [];
    return {
      switches: byId(switch_appliances),
      rooms: byId(rooms),
      remotes: new Map(appliances.map((remote) => [remoteId(remote), remote])),
      devices,
      roomOf,
    };
  });
  /**
   * Holds the readings of the latest load(), so failed ignores those that were not needed.
   */
  private readonly asked = signal<readonly Reading<unknown>[]>([]);
  /** The reading whose names are missing, to be tried again. */
  readonly failed = computed(() => this.asked().find(({ state }) => state() === 'failed'));

  /** Asks for the names that these actions need; the devices may be known already. */
  load(actions: readonly SceneAction[], devices: RoomEntry[]) {
    // Must come before the readings start and before switchIds() is called, as both work on this
    // field.
    this.actions = actions;
    // Puts the given devices in place of an answer, so a curtain action causes no device request.
    if (devices.length) this.devices.value.set(devices);
    const has = (type: SceneAction['actionType']) =>
      actions.some(({ actionType }) => actionType === type);
    const asked = [
      ...(this.switchIds().length ? [this.switches] : []),
      ...(has('irAction') ? [this.remotes] : []),
      ...(has('curtainAction') && !devices.length ? [this.devices] : []),
    ];
    this.asked.set(asked);
    for (const each of asked) each.load();
  }

  /** Nothing is known until the answer is there. */
  of(action: SceneAction): { name?: string; room?: string; isGone?: boolean } {
    const { actionType, UDid, room_id, switch_appliance_id, ir_appliance, ir_appliance_id } =
      action;
    const known = this.known();
    if (actionType === 'irAction') {
      if (this.remotes.state() === 'loading') return {};
      const remote = known.remotes.get(ir_appliance || ir_appliance_id || '');
      // Gone means that an answer exists and lacks the target. After a failed first request there
      // is no value, so the name is empty but isGone stays false.
      const isGone = !remote && !!this.remotes.value();
      return { name: remote?.name ?? '', room: remote?.room_id?.name ?? '', isGone };
    }
    if (actionType === 'curtainAction') {
      // The value is checked first, because devices handed to load() are usable whatever the state
      // of the reading says.
      if (!this.devices.value() && this.devices.state() === 'loading') return {};
      const curtain = known.devices.get(UDid);
      const isGone = !curtain && !!this.devices.value();
      const room = known.roomOf.get(UDid)?.room_name ?? '';
      return { name: curtain?.device_name ?? '', room, isGone };
    }
    if (this.switches.state() === 'loading') return {};
    // The request sends the ids as the actions hold them, but the answer is searched by the result
    // of ownId().
    const name = known.switches.get(ownId(switch_appliance_id ?? ''));
    const isGone = name === undefined && !!this.switches.value();
    // A switch missing from the answer is still shown under the name stored in the action,
    // together with isGone true.
    return { name: name ?? action.name ?? '', room: known.rooms.get(room_id ?? '') ?? '', isGone };
  }

  private switchIds = () =>
    distinct(this.actions.map(({ switch_appliance_id }) => switch_appliance_id));
}
