import { stripCachePrefix } from '../utils/record-ids';
import { CurtainAction, senderId, SwitchCommand } from '../model/command';
import { SwitchAppliance } from '../model/device';
import { toDimmVal } from './dimmer';
import { LiveDevice, LiveSwitch } from './live-device';

/** What commands to a switch are `about`. */
export const switchTarget = ({ device, switchNo }: LiveSwitch) => `switch ${device.id} ${switchNo}`;

/** Also for commands that are stored and sent later. */
export const turnCommand = (
  {
    _id,
    device_id = '',
    UDid,
    switch_no,
  }: Pick<SwitchAppliance, '_id' | 'device_id' | 'UDid' | 'switch_no'>,
  on: boolean,
  key = Date.now(),
): SwitchCommand => ({
  device: device_id,
  userdevice: UDid,
  switch_no: String(switch_no),
  switch_state: on ? 1 : 0,
  key,
  mobId: senderId,
  act_type: 'switch',
  id: stripCachePrefix(_id),
});

/** The command for a tap on a switch or a step of a dimmer. */
export function switchCommand(
  { device, switchNo, record, steps }: LiveSwitch,
  action: { on: boolean } | { step: number },
): SwitchCommand {
  const { id: device_id } = device;
  const { recordId: UDid } = device.listed();
  const target = { _id: record()?._id ?? '', device_id, UDid, switch_no: switchNo };
  if ('on' in action) return turnCommand(target, action.on);
  const { switch_state: _state, ...command } = turnCommand(target, true);
  return { ...command, act_type: 'regulate', dimm_value: toDimmVal(action.step, steps()) };
}

export type CurtainMove = 'open' | 'close' | 'stop' | 'set';

/** `act_type` is for the cloud, `code` for the device on the LAN. */
export const curtainMoves = {
  open: { act_type: 'cart_up', code: 1 },
  close: { act_type: 'cart_down', code: -1 },
  stop: { act_type: 'cart_stop', code: 0 },
  set: { act_type: 'set_control', code: 2 },
} as const satisfies Record<CurtainMove, Pick<CurtainAction, 'act_type'> & { code: number }>;

export const curtainCommand = (
  curtain: LiveDevice,
  move: CurtainMove,
  position = 0,
): CurtainAction => ({
  type: 'curtain',
  UDid: curtain.listed().recordId,
  act_type: curtainMoves[move].act_type,
  ...(move === 'set' && { position }),
});
