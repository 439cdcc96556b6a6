import { DeviceType, ResetPattern } from '../core/model/device-type';
import { ExistingDevice } from './device-checker';

/** A type as selected in the catalogue. */
export interface ChosenType extends DeviceType {
  /** Outputs with a dimmer: their index in `switch_struct`, and whether the dimmer is used. */
  dimmers: { index: number; use_dimmer: boolean }[];
}

/** What the setup steps collect about a new device until it is registered. */
export interface NewDevice {
  /** The device's own id; empty until known. */
  device: string;
  type: DeviceType;
  /** The secret that proves physical access to the device. */
  cs?: string | null;
  device_pin?: string;
  /** Reported by the device when it was configured; the cloud expects them. */
  rn?: unknown;
  rT?: unknown;
  dn?: unknown;
  /** Dimmers that are used as plain switches. */
  override_switch_struct?: { index: number; type: 'toggle' }[];
  /** The cloud's answer; Bluetooth devices are not checked again. */
  known?: ExistingDevice | undefined;

  /** The cloud's id for a device that joined by broadcast. */
  wubo_device_id?: string;
  /** Current name. */
  device_name?: string;
  /** `_id` of the record; cameras are registered through their vendor before they are named. */
  UDid?: string;
  meta?: { ty_dev_id: string; ty_home_id: string };
  blink_not_supported?: boolean;
}

/** Placeholder in the access point's name while the id is unknown. */
export const idPlaceholder = '…';

/** How to find and identify a device on its access point. */
export interface AccessPointDevice {
  wifi_hot_name: string;
  type_name: string;
  type_alias_name: string;
  reset_pattern?: ResetPattern | undefined;
  /** Without an id, any device of the type is accepted. */
  device_id: string | undefined;
  /** Only known for devices that were set up before. */
  apikey?: string | undefined;
  apiSecret?: string | undefined;
}
