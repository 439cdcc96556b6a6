import { stripCachePrefix } from '../core/utils/record-ids';
import { HomeRecordTypes, HomeRecords } from '../core/homes/home-records';
import { SceneAction } from '../core/model/scene';

/** What an action is for, as it is called now, and in which room it is now. */
export interface TargetInfo {
  /** Undefined as long as nobody knows. */
  name?: string | undefined;
  room?: string | undefined;
  isGone: boolean;
}

/** Looks in the whole home: what an action is for may have moved since. */
export function targetInfoOf(action: SceneAction, records: HomeRecords): TargetInfo {
  const { actionType, UDid, switch_appliance_id, ir_appliance, ir_appliance_id } = action;
  const { roomOf } = records.index();
  const roomName = (device: string) => roomOf.get(device)?.room_name;
  const missing = (kind: keyof HomeRecordTypes, id: string, name?: string): TargetInfo => {
    const isGone = records.isGone(kind, id);
    const list = kind === 'remotes' ? records.remotes : records.devices;
    return { name: name ?? (isGone || list.status() !== 'loading' ? '' : undefined), isGone };
  };
  if (actionType === 'irAction') {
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
  const id = stripCachePrefix(switch_appliance_id ?? '');
  const found = records.find('switches', id);
  if (!found) return missing('switches', id, action.name);
  return { name: found.name ?? '', room: roomName(found.UDid), isGone: false };
}
