import { remoteId } from '../../core/help/own-id';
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
  appliances
    .filter((appliance) => appliance.type === 'TV' && blasterOf(appliance))
    .map((appliance) => ({ ...appliance, room_name: appliance.room_id?.name }));

/** The television that a set-top box belongs to, as a list. */
export function pairedTelevision(
  { paired_appliance }: IrAppliance,
  appliances: IrAppliance[],
): IrAppliance[] {
  const { appliance } = Object(paired_appliance) as { appliance?: string };
  return appliances.filter((one) => appliance && remoteId(one) === appliance).slice(0, 1);
}
