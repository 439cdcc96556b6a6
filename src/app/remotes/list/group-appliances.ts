import { IrAppliance } from '../../core/model/infrared';

/** One of the room tabs and what stands there. */
export interface RoomTab {
  /** Nothing for all rooms together. */
  id?: string;
  name?: string;
  appliances: IrAppliance[];
}

/** All appliances, then those of each room, in the order in which the rooms first occur. */
export function groupAppliancesByRoom(appliances: IrAppliance[]): RoomTab[] {
  const tabsByRoom = new Map<string, RoomTab & { name: string }>();
  for (const appliance of appliances) {
    const { _id: id, name } = appliance.room_id ?? {};
    if (!id || !name) continue;
    const tab = tabsByRoom.get(id) ?? { id, name, appliances: [] };
    tab.appliances.push(appliance);
    tabsByRoom.set(id, tab);
  }
  return [{ appliances }, ...tabsByRoom.values()];
}
