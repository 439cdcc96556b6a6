import { televisionType } from '../../core/infrared/appliance-types';
import { blasterOf } from '../../core/infrared/key-signal';
import { IrAppliance } from '../../core/model/infrared';
import { Television } from '../../ui/remote/television-power';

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

/** The televisions that a set-top box's remote can turn on. */
export const televisionsOf = (appliances: IrAppliance[]): Television[] =>
  appliances.filter((appliance) => appliance.type === televisionType && blasterOf(appliance));

/** The television that a set-top box belongs to. */
export function pairedTelevision(
  box: IrAppliance | undefined,
  appliances: IrAppliance[],
): IrAppliance | undefined {
  const { appliance } = Object(box?.paired_appliance) as { appliance?: string };
  return appliances.find(({ _id }) => _id === appliance);
}
