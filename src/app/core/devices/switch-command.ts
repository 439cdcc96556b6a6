import { stripCachePrefix } from '../utils/record-ids';
import { CurtainAction, senderId, SwitchCommand } from '../model/command';
import { SwitchAppliance } from '../model/device';
import { toDimmVal } from './dimmer';
import { LiveDevice, LiveSwitch } from './live-device';

/** Turns an output on or off: now, or whenever the command is carried out. */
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

/** The switch action of a tap or a slide made now. */
export function switchCommand(
  { device, switchNo, record, steps }: LiveSwitch,
  action: { on: boolean } | { step: number },
): SwitchCommand {
  const { id: device_id } = device;
  const { recordId: UDid } = device.listed();
  const output = { _id: record()?._id ?? '', device_id, UDid, switch_no: switchNo };
  if ('on' in action) return turnCommand(output, action.on);
  const { switch_state: _state, ...command } = turnCommand(output, true);
  return { ...command, act_type: 'regulate', dimm_value: toDimmVal(action.step, steps()) };
}

export type CurtainMove = 'open' | 'close' | 'stop' | 'set';

/** How the cloud and the device call each move. */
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
