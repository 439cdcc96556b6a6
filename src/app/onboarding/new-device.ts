import { DeviceType } from '../core/model/device-type';
import { ExistingDevice } from './device-checker';

/** A type as it was chosen in the catalogue. */
export interface ChosenType extends DeviceType {
  /** Its outputs that can dim: the place of each in `switch_struct`, and whether it shall. */
  dimmers: { index: number; use_dimmer: boolean }[];
}

/** What the steps of a setup find out about one new device, until the naming page registers it. */
export interface NewDevice {
  /** The device's own id; empty until somebody knows it. */
  device: string;
  type: DeviceType;
  /** The secret by which it proves that someone has it in hand. */
  cs?: string | null;
  device_pin?: string;
  /** The device said these when it was configured, and the cloud wants to hear them. */
  rn?: unknown;
  rT?: unknown;
  dn?: unknown;
  /** Dimmers that shall only switch. */
  override_switch_struct?: { index: number; type: 'toggle' }[];
  /** What the cloud said of it: a Bluetooth device is not asked about again. */
  known?: ExistingDevice | undefined;

  /** How the cloud knows a device that joined by broadcast. */
  wubo_device_id?: string;
  /** What it is called so far. */
  device_name?: string;
  /** A device of the camera platform has its record already. */
  UDid?: string;
  meta?: { ty_dev_id: string; ty_home_id: string };
  blink_not_supported?: boolean;
}

/** Stands in the name of a device's own Wi-Fi for the id that nobody knows yet. */
export const idPlaceholder = '…';

/** How to reach and recognise a device on its own access point. */
export interface AccessPointDevice {
  wifi_hot_name: string;
  type_name: string;
  type_alias_name: string;
  /** Without an id any device of the type is right. */
  device_id: string | undefined;
  /** Only devices that have been set up before have these. */
  apikey?: string | undefined;
  apiSecret?: string | undefined;
}
