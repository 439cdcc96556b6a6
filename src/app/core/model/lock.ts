import { DeviceInfo, OtherDevice } from './device';

/** A translated message on why a device could not be reached or refused a command. */
export interface LockErrorRecord {
  head: string;
  message: string;
  code: string;
  /** The cloud did not respond, which the user has already been told. The texts are empty. */
  api_failed?: true;
}

/** A lock, as used by its screens. */
export interface LockRecord extends Omit<OtherDevice, 'device_info'> {
  device_info: DeviceInfo | undefined;
  /** The dongle for remote control. */
  paired_ud?: { _id: string; wd_id: string } | null;
}
