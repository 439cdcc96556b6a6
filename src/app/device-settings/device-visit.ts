import { UserDevice } from '../core/model/device';

/** What the details page is opened with; what it changes is changed in place. */
export interface DeviceVisit {
  switchboard: UserDevice;
  homeId: string | undefined;
  homeName: string | undefined;
  room_id: string | null | undefined;
  roomName: string | undefined;
  /** Begins at once to give the device another Wi-Fi. */
  auto_config?: boolean;
}
