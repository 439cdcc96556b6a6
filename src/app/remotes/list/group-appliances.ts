import { IrAppliance } from '../../core/model/infrared';

/** A tab with the appliances of one room. */
export interface RoomTab {
  /** Undefined in the tab of all rooms. */
  id?: string;
  name?: string;
  appliances: IrAppliance[];
}

/** Returns a tab of all appliances, then one for each room in order of first appearance. */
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
