import { KnownDevice } from '../core/devices/known-device';
import { SwitchAppliance } from '../core/model/device';
import { IrAppliance, RemoteShortcut } from '../core/model/infrared';

interface Linked {
  _id: string;
  home: string;
}

export interface Scene {
  _id: string;
  sceneName: string;
  /** How many actions it has. */
  no_of_apps: number;
}

export interface SceneShortcut extends Linked {
  type: 'scene';
  scene: Scene;
}

export interface SwitchShortcut extends Linked {
  type: 'switch';
  switch_appliance: Pick<
    SwitchAppliance,
    '_id' | 'name' | 'switch_no' | 'switch_type' | 'is_configured'
  > & {
    room_id?: { _id: string; name: string } | null;
    UDid: { _id: string; wd_id: string };
  };
}

/** What a tap on the dashboard does in one step. */
export type UserShortcut = SceneShortcut | SwitchShortcut | RemoteShortcut;

/** The cloud names a shortcut also when what it leads to is gone. */
export type ShortcutReply =
  | { type: 'scene'; scene?: Scene | null }
  | { type: 'switch'; switch_appliance?: Partial<SwitchShortcut['switch_appliance']> | null }
  | { type: 'remote'; ir?: { ir_appliance?: IrAppliance | null } | null };

/** The shortcuts that still lead somewhere, by what they do and in the cloud's order. */
export function sortShortcuts(replies: ShortcutReply[]) {
  const of = <Kind extends UserShortcut>(type: Kind['type'], leads: (reply: Kind) => unknown) =>
    (replies as unknown[] as Kind[]).filter((reply) => reply.type === type && leads(reply));
  return {
    scenes: of<SceneShortcut>('scene', ({ scene }) => scene),
    switches: of<SwitchShortcut>('switch', (reply) => reply.switch_appliance?.UDid),
    remotes: of<RemoteShortcut>('remote', ({ ir }) => ir?.ir_appliance),
  };
}

export type Shortcuts = ReturnType<typeof sortShortcuts>;

/** What shortcuts tell of the devices that they lead to. */
export function devicesOf({ switches, remotes }: Shortcuts): KnownDevice[] {
  const known = new Map<string, KnownDevice>();
  const meet = ({ _id: recordId, wd_id: id }: { _id: string; wd_id: string }) => {
    const device = known.get(id) ?? { id, recordId, name: '', info: {}, switches: [] };
    known.set(id, device);
    return device;
  };
  for (const { switch_appliance } of switches) {
    const { UDid: device, room_id: _room, ...output } = switch_appliance;
    meet(device).switches.push({ ...output, UDid: device._id, device_id: device.wd_id });
  }
  for (const { ir } of remotes) if (ir.ir_appliance.paired_ud) meet(ir.ir_appliance.paired_ud);
  return [...known.values()];
}
