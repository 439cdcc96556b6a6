import { SwitchCommand } from './model/command';
import { DeviceMessage } from './model/device-message';

export type QuickAction =
  | { type: 'switchAction'; payload: SwitchCommand; successTxt?: string }
  | { type: 'scene'; payload: { sceneId: string }; successTxt?: string };

/** Topics of `EventsService` with their payloads. */
export interface AppEvents {
  _mqt: [message: DeviceMessage];
  /** "online": the cloud can be reached again, so data loaded earlier may be outdated. */
  wubo_internet: [status: 'online' | 'offline' | 'go_offline'];
  'broker-connected': [];
  relogin: [success: boolean];
  /** A user signed in. Not published when their token is renewed. */
  'signed-in': [];
  __DSACtion: [action: QuickAction];
  nfc: [event: { eventId: number }];
  __nchanged: [nothing: object];
  /** The application went into the background. Keys that are held down count as released. */
  __paused: [nothing: object];
  __resumed: [nothing: object];
  /** The data may be outdated: it was loaded some minutes ago or yesterday, or an edit got no answer. */
  'data-stale': [];
  /** The current home has changed, or there is none any more. */
  __entered_home: [];
  /** The cloud denied access. The user may have been removed from the home. */
  forbidden: [];
  /**
   * The message broker closed a new connection. The home's password or devices may have changed.
   */
  'broker-refusal': [];
  /** A room was renamed or deleted. */
  'room-changed': [];
  'change-tab': [index: number, row?: string];
  /** The user left the top page of that tab for the tab from which they had opened it. */
  'tab-left': [tab: string];
  'show-tab': [index: number, visible: boolean];
  REFRESH_DEVICES: [change: { added?: 1; deleted?: 1 }];
  REFRESH_USER_DEFAULTS: [changed: true];
  /** A lock's credential was listed or deleted after its page had closed. */
  'credentials-changed': [];
  _ble_disconnection: [lock: { mac_id: string }];
}
