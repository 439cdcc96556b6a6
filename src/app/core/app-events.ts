import { SwitchCommand } from './model/command';
import { DeviceMessage } from './model/device-message';

export type QuickAction =
  | { type: 'switchAction'; payload: SwitchCommand; successTxt?: string }
  | { type: 'scene'; payload: { sceneId: string }; successTxt?: string };

/** The vocabulary of the event bus: topic and payload. */
export interface AppEvents {
  _mqt: [message: DeviceMessage];
  /** "online": the way to the cloud is open again, and what was read before may be old. */
  wubo_internet: [status: 'online' | 'offline' | 'go_offline'];
  'broker-connected': [];
  relogin: [success: boolean];
  /** Somebody has signed in; renewing his token does not count. */
  'signed-in': [];
  __DSACtion: [action: QuickAction];
  nfc: [event: { eventId: number }];
  __nchanged: [nothing: object];
  /** The application left the foreground: no key is held any more. */
  __paused: [nothing: object];
  __resumed: [nothing: object];
  /** What was read some minutes ago, or yesterday, may be old by now. */
  'data-stale': [];
  /** Another home is in use, or none any more. */
  __entered_home: [];
  /** The cloud refused something: the home that it belongs to may no longer be one of the user's. */
  forbidden: [];
  /** The message broker ended a connection that had just begun: what is known of the home may be old. */
  'broker-refusal': [];
  /** A room has another name, or is gone. */
  'room-changed': [];
  'change-tab': [index: number, row?: string];
  /** The page on top of that tab was left for the tab from which it had been opened. */
  'tab-left': [tab: string];
  'show-tab': [index: number, visible: boolean];
  REFRESH_DEVICES: [change: { added?: 1; deleted?: 1 }];
  REFRESH_USER_DEFAULTS: [changed: true];
  /** What opens a lock was listed or deleted after the screen for it had closed. */
  'credentials-changed': [];
  _ble_disconnection: [lock: { mac_id: string }];
}
