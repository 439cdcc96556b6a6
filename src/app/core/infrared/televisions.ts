import { IrAppliance } from '../model/infrared';
import { televisionType } from './appliance-types';
import { blasterOf } from './key-signal';

/** Televisions with a blaster, which a set-top box's remote can switch on. */
export const televisionsOf = (appliances: readonly IrAppliance[]): IrAppliance[] =>
  appliances.filter((appliance) => appliance.type === televisionType && blasterOf(appliance));

/** The television that the user has paired with the set-top box. */
export function pairedTelevision(
  box: IrAppliance | undefined,
  appliances: readonly IrAppliance[],
): IrAppliance | undefined {
  const { appliance } = Object(box?.paired_appliance) as { appliance?: string };
  return appliances.find(({ _id }) => _id === appliance);
}
