import { DeviceInfo, OtherDevice } from './device';

/** Why a device could not be reached or did not do as told, in the user's language. */
export interface LockErrorRecord {
  head: string;
  message: string;
  code: string;
  /** The cloud did not answer: the user knows that already, and the texts are empty. */
  api_failed?: true;
}

/** A lock as its screens read it. */
export interface LockRecord extends Omit<OtherDevice, 'device_info'> {
  device_info: DeviceInfo | undefined;
  /** The dongle that operates it from afar. */
  paired_ud?: { _id: string; wd_id: string } | null;
}
