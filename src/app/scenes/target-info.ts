/*
 * Looks up the target of a scene action among the records of the home, choosing the record kind
 * and id field by action type. Targets that are not found share one helper, which keeps a list
 * that is still loading apart from a target that is gone.
 */
import { stripCachePrefix } from '../core/utils/record-ids';
import { HomeRecordTypes, HomeRecords } from '../core/homes/home-records';
import { SceneAction } from '../core/model/scene';

/** The current name and room of an action's target. */
export interface TargetInfo {
  /** Undefined while the home's lists load. */
  name?: string | undefined;
  room?: string | undefined;
  isGone: boolean;
}

/** Searches the whole home, because the target may have moved to another room. */
export function targetInfoOf(action: SceneAction, records: HomeRecords): TargetInfo {
  const { actionType, UDid, switch_appliance_id, ir_appliance, ir_appliance_id } = action;
  const { roomOf } = records.index();
  const roomName = (device: string) => roomOf.get(device)?.room_name;
  // The name stays undefined only while the list is loading and the target is not known to be
  // gone; otherwise it becomes empty. A name passed in, as for switches, wins in both cases.
  const missing = (kind: keyof HomeRecordTypes, id: string, name?: string): TargetInfo => {
    const isGone = records.isGone(kind, id);
    const list = kind === 'remotes' ? records.remotes : records.devices;
    return { name: name ?? (isGone || list.status() !== 'loading' ? '' : undefined), isGone };
  };
  if (actionType === 'irAction') {
    // The || also skips an empty first id, which ?? would accept.
    const id = ir_appliance || ir_appliance_id || '';
    const remote = records.find('remotes', id);
    if (!remote) return missing('remotes', id);
    return { name: remote.name, room: remote.room_id?.name, isGone: false };
  }
  if (actionType === 'curtainAction') {
    const curtain = records.find('devices', UDid);
    if (!curtain) return missing('devices', UDid);
    return { name: curtain.device_name, room: roomName(UDid), isGone: false };
  }
  // Every action type other than the two above is treated as a switch.
  const id = stripCachePrefix(switch_appliance_id ?? '');
  const found = records.find('switches', id);
  if (!found) return missing('switches', id, action.name);
  return { name: found.name ?? '', room: roomName(found.UDid), isGone: false };
}
