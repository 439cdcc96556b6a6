import { ListedDevice } from '../core/devices/listed-device';
import { SwitchAppliance } from '../core/model/device';
import { IrAppliance, RemoteShortcut } from '../core/model/infrared';

interface ShortcutBase {
  _id: string;
  home: string;
}

export interface SceneSummary {
  _id: string;
  sceneName: string;
  /** Number of actions. */
  no_of_apps: number;
}

export interface SceneShortcut extends ShortcutBase {
  type: 'scene';
  scene: SceneSummary;
}

export interface SwitchShortcut extends ShortcutBase {
  type: 'switch';
  switch_appliance: Pick<
    SwitchAppliance,
    '_id' | 'name' | 'switch_no' | 'switch_type' | 'is_configured'
  > & {
    room_id?: { _id: string; name: string } | null;
    UDid: { _id: string; wd_id: string };
  };
}

/** A shortcut on the dashboard, run by a single tap. */
export type UserShortcut = SceneShortcut | SwitchShortcut | RemoteShortcut;

/** The cloud also sends shortcuts whose target was deleted. */
export type ShortcutReply =
  | { type: 'scene'; scene?: SceneSummary | null }
  | { type: 'switch'; switch_appliance?: Partial<SwitchShortcut['switch_appliance']> | null }
  | { type: 'remote'; ir?: { ir_appliance?: IrAppliance | null } | null };

/** Groups the shortcuts by kind, in the cloud's order, without those whose target was deleted. */
export function groupShortcuts(replies: ShortcutReply[]) {
  const select = <Kind extends UserShortcut>(
    type: Kind['type'],
    getTarget: (reply: Kind) => unknown,
  ) => (replies as unknown[] as Kind[]).filter((reply) => reply.type === type && getTarget(reply));
  return {
    scenes: select<SceneShortcut>('scene', ({ scene }) => scene),
    switches: select<SwitchShortcut>('switch', (reply) => reply.switch_appliance?.UDid),
    remotes: select<RemoteShortcut>('remote', ({ ir }) => ir?.ir_appliance),
  };
}

export type Shortcuts = ReturnType<typeof groupShortcuts>;

/** The devices behind the shortcuts, as far as the shortcuts describe them. */
export function devicesOfShortcuts({ switches, remotes }: Shortcuts): ListedDevice[] {
  const devices = new Map<string, ListedDevice>();
  const getOrAdd = ({ _id: recordId, wd_id: id }: { _id: string; wd_id: string }) => {
    const device = devices.get(id) ?? { id, recordId, name: '', info: {}, switches: [] };
    devices.set(id, device);
    return device;
  };
  for (const { switch_appliance } of switches) {
    const { UDid: device, room_id: _room, ...switchRecord } = switch_appliance;
    getOrAdd(device).switches.push({ ...switchRecord, UDid: device._id, device_id: device.wd_id });
  }
  for (const { ir } of remotes) if (ir.ir_appliance.paired_ud) getOrAdd(ir.ir_appliance.paired_ud);
  return [...devices.values()];
}
