import { remoteId } from '../help/own-id';
import { DeviceInfo } from '../model/device';
import { AcState, IrAppliance } from '../model/infrared';
import { blasterOf, CommMode } from './key-signal';

/** What the remote of an appliance is opened with. */
export interface RemoteVisit {
  /** The appliance's codeset; some have none. */
  codeset?: string | null | undefined;
  /** The blaster's own id and that of its record. */
  device_id: string;
  sb_id: string;
  type: string;
  /** The appliance's own id. */
  ir_appliance_id: string;
  remote_name: string;
  comm_mode: CommMode;
  /** The home's blasters by their own ids; the home network needs them. */
  devicesInfo?: Record<string, Partial<DeviceInfo>>;
  meta?: IrAppliance['meta'];
  /** Of a set-top box: the television that it belongs to, and all that have a blaster. */
  paired_tv?: IrAppliance[];
  tv_data?: (IrAppliance & { room_name?: string | undefined })[];
  /** What the opener knows of an air conditioner. */
  current_ac_status?: AcState | null;
}

/** Opens the remote of an appliance by this road; nothing without a blaster. */
export function remoteVisit(
  appliance: IrAppliance,
  comm_mode: CommMode,
  devicesInfo: Record<string, Partial<DeviceInfo>>,
): RemoteVisit | undefined {
  const blaster = blasterOf(appliance);
  if (!blaster) return undefined;
  const { type, name: remote_name, remote_codeset: codeset, meta } = appliance;
  return {
    codeset,
    device_id: blaster.wd_id,
    sb_id: blaster._id,
    type,
    ir_appliance_id: remoteId(appliance),
    remote_name,
    comm_mode,
    devicesInfo,
    meta: meta ?? {},
  };
}
