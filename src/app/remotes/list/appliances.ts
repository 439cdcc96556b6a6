import { IrAppliance } from '../../core/model/infrared';

/** One of the room tabs and what stands there. */
export interface RemoteTab {
  /** Nothing for all rooms together. */
  id?: string;
  name?: string;
  appliances: IrAppliance[];
}

/** All appliances, then those of each room, in the order in which the rooms first occur. */
export function tabsOf(appliances: IrAppliance[]): RemoteTab[] {
  const rooms = new Map<string, RemoteTab & { name: string }>();
  for (const appliance of appliances) {
    const { _id: id, name } = appliance.room_id ?? {};
    if (!id || !name) continue;
    const room = rooms.get(id) ?? { id, name, appliances: [] };
    room.appliances.push(appliance);
    rooms.set(id, room);
  }
  return [{ appliances }, ...rooms.values()];
}
