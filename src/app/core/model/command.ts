/** Identifies this application as the sender of a switch action. */
export const senderId = '40721853';

/** A switch action, as it is sent to the cloud or stored for a later upload. */
export interface SwitchCommand {
  device: string;
  userdevice: string;
  switch_no: string;
  switch_state?: 0 | 1;
  /** Time of the tap in milliseconds. */
  key: number;
  mobId: string;
  act_type: 'switch' | 'regulate';
  id: string;
  dimm_value?: number;
}

export interface CurtainAction {
  type: 'curtain';
  UDid: string;
  act_type: 'cart_up' | 'cart_down' | 'cart_stop' | 'set_control';
  position?: number;
}
