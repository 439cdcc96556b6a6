import { schemas } from './answer-schemas';
import { EnergyPoint, RoomsDeviceList, UserDevice } from '../model/device';
import { DeviceConfig, SensorSettings, SupportedFeatures } from '../model/device-config';
import { DeviceExistsReply, DeviceType, SmartConfigDevice } from '../model/device-type';
import { Err, Ok } from '../model/http-error';
import {
  answerLocally,
  CallOptions,
  get,
  post,
  postCall,
  readOnly,
  url,
  withoutLoader,
} from './calls';
import { Schema } from './schema';

interface EnergyRequest {
  /** Ids of devices. */
  device_id?: string[];
  timefrom: number;
  timeto: number;
  interval: string;
}

/** Statistics of several devices, whose ids are sent as one string; without ids nothing is sent. */
const statistics =
  <Body extends { device_id?: string[] }, Entry>(path: string, schema: Schema = schemas.list) =>
  (body: Body, ok: Ok<Entry[]>, err: Err) => {
    const device_id = body.device_id?.join(',');
    return device_id
      ? post(path, { ...body, device_id }, ok, err, { ...readOnly, schema })
      : answerLocally(ok, []);
  };

const sboards = (
  homeId: string,
  append: string,
  ok: Ok<RoomsDeviceList>,
  err: Err,
  options: CallOptions,
) =>
  get(url`userdevices/mydevices?home=${homeId}&append=${append}`, ok, err, {
    ...options,
    schema: schemas.devicesByRoom,
  });

/** `hone_id` is the home's id. */
export const energyCall = statistics<EnergyRequest & { hone_id: string }, EnergyPoint>(
  'userdevices/new_energy_data',
  schemas.energy,
);

export const deviceCalls = {
  getSboards: (homeId: string, ok: Ok<RoomsDeviceList>, err: Err, loader = true, append: string) =>
    sboards(homeId, append, ok, err, { loader }),
  /** In the background: without loader, messages or effect on the connection status. */
  getHomeDevices: (homeId: string, ok: Ok<RoomsDeviceList>, err: Err) =>
    sboards(homeId, '', ok, err, { loader: false, quiet: true, silent: true }),
  getSwitches: (homeId: string, append: string, ok: Ok<RoomsDeviceList>, err: Err, loader = true) =>
    sboards(homeId, append, ok, err, { loader }),
  getUserDeviceRecord: (UDid: string, ok: Ok<UserDevice>, err: Err, loader = true) =>
    get(url`userdevices/device?userdevice=${UDid}`, ok, err, {
      loader,
      schema: schemas.deviceNotifications,
    }),
  getUserDeviceWarranty: (UDid: string, append: string, ok: Ok<WarrantyRecord>, err: Err) =>
    get(url`userdevices/userdevice?userdevice=${UDid}&append=${append}`, ok, err, {
      schema: schemas.device,
    }),
  postCheckExistingDevice: (
    body: { device_id: string; device_pin?: string | null; homeId: string },
    ok: Ok<DeviceExistsReply>,
    err: Err,
    noLoader = false,
  ) =>
    post('userdevices/exists', body, ok, err, {
      loader: !noLoader,
      isWrite: false,
      schema: schemas.record,
    }),
  postEditSwitchBoard: postCall<
    { id: string; device_name?: string; room_id?: string | null } | { id: string; notif: unknown }
  >('userdevices/userdevice', {}, ({ id }) => [id]),
  postUpdateDeviceCs: (
    body: { cs: string; device_id: string },
    ok: Ok,
    err: Err,
    quiet = false,
    loader = true,
  ) =>
    post('userdevices/updatecs', body, ok, err, {
      quiet,
      loader,
      about: [`secret ${body.device_id}`],
    }),
  /** Registers devices that joined the Wi-Fi by broadcast, by their MAC addresses. */
  postSmartConfigInit: postCall<{ device_ids: string[]; home_id: string }, SmartConfigDevice[]>(
    'userdevices/smart_config',
    { schema: [{ device_id: 'id', device_Type: {} }] },
  ),
  /** Returns the Wi-Fi password in the form that devices expect. */
  postSmartConfigGetPass: postCall<{ pass: string }, { epass: string }>(
    'userdevices/smart_config_pass',
    { isWrite: false, schema: { epass: 'id' } },
  ),
  postBlinkbDevice: (
    body: { device_id: string; action: 'blink' | 'hashcs' },
    ok: Ok,
    err: Err,
    showLoader = false,
  ) =>
    post('userdevices/smart_config/blink', body, ok, err, {
      loader: showLoader,
      // Only sent by a page that waits for the device's confirmation and reports a missing one itself.
      quiet: body.action === 'hashcs',
    }),
  /** Pairs a lock with a dongle. */
  postPairedUDforADevice: (
    body: { device: string; paired_ud: string | null },
    ok: Ok,
    err: Err,
    noLoader = false,
  ) =>
    post('userdevices/save_paired_ud', body, ok, err, { loader: !noLoader, about: [body.device] }),
  getGeneralAppliances: (ok: Ok<{ appname: string }[]>, err: Err, loader = true) =>
    get('userdevices/general_appliances', ok, err, {
      loader,
      schema: schemas.applianceNames,
    }),
  /** LAN addresses by the devices' local names. */
  getDeviceIPs: (homeId: string, ok: Ok<Record<string, string>>, err: Err, loader = true) =>
    get(url`userdevices/get_ips?home_id=${homeId}`, ok, err, {
      loader,
      quiet: !loader,
      silent: !loader,
      schema: schemas.record,
    }),
  getDeviceFirmwareUpdates: (homeId: string, ok: Ok<RoomsDeviceList>, err: Err, loader = true) =>
    get(url`userdevices/mydevicefirmwareupdates?home=${homeId}`, ok, err, {
      loader,
      schema: schemas.devicesByRoom,
    }),
  postDevicePolicy: postCall<{ active_update: unknown; device_id: string; wd_id: string }>(
    'userdevices/devicepolicy',
  ),

  getAllDevTypes: (ok: Ok<DeviceType[]>, err: Err, loader = true) =>
    get('wubodevicetype', ok, err, { loader, schema: schemas.deviceTypes }),
  getADevType: (name: string, ok: Ok<DeviceType[]>, err: Err) =>
    get(url`wubodevicetype?name=${name}`, ok, err, { schema: schemas.deviceTypes }),
  getDeviceDetails: (deviceId: string, ok: Ok, err: Err) =>
    get(url`wubodevice/device_config?device_id=${deviceId}`, ok, err),
  getCurrentDeviceConfig: (
    homeId: string,
    deviceId: string,
    ok: Ok<{ device_config?: DeviceConfig }>,
    err: Err,
    loader = true,
  ) =>
    get(
      url`userdevices/current_device_config?home=${homeId}&device_id=${deviceId}&appends=mqtt,wifi`,
      ok,
      err,
      { loader, schema: schemas.deviceConfig },
    ),
  getMainConfigMeta: (homeId: string, deviceId: string, ok: Ok, err: Err) =>
    get(
      url`userdevices/get_config_keys?home=${homeId}&device_id=${deviceId}&appends=mqtt,wifi`,
      ok,
      err,
    ),
  getSensorConfigMeta: (
    homeId: string,
    deviceId: string,
    version: string | number,
    ok: Ok,
    err: Err,
  ) =>
    get(
      url`userdevices/get_config_keys?home=${homeId}&device_id=${deviceId}&q=supported_sensors&version=${version}`,
      ok,
      err,
    ),
  getSensorConfigMeta2: (homeId: string, deviceId: string, ok: Ok, err: Err) =>
    get(
      url`userdevices/get_config_keys_av?home=${homeId}&device_id=${deviceId}&q=supported_sensors`,
      ok,
      err,
    ),
  getSensorConfigSettings: (wdId: string, deviceId: string, ok: Ok<SensorSettings>, err: Err) =>
    get(url`sensors/settings?wd_id=${wdId}&device_id=${deviceId}`, ok, err, {
      schema: schemas.record,
    }),
  /** `ask` lists features, separated by commas. */
  getUserDeviceAdditionalSettings: (UDid: string, ask: string, ok: Ok<FeatureSupport>, err: Err) =>
    get(url`userdevices/feature_support?ask=${ask}&userDevice=${UDid}`, ok, err, {
      schema: schemas.record,
    }),
  saveUserDeviceAdditionalSettings: (
    feature: string,
    action: string | number | boolean,
    homeId: string,
    id: string,
    ok: Ok,
    err: Err,
  ) =>
    get(
      url`userdevices/toggle_feature?feature=${feature}&action=${action}&home_id=${homeId}&_id=${id}`,
      ok,
      err,
      { isWrite: true, about: [id] },
    ),
  postUserDeviceHealth: postCall<{ device_id: string; timefrom: Date; timeto: Date }, DeviceHealth>(
    'userdevices/devicehealth',
    { isWrite: false, schema: schemas.deviceHealth },
  ),

  postGetDeviceWiseEnergyData: statistics<
    EnergyRequest & { home_id: string },
    { month: number; wd_id: string; sum_energy: number }
  >('userdevices/devicewise_energy'),
  postGetPowerData: statistics<{ device_id?: string[] }, unknown>('userdevices/new_power_data'),
  postGetSensorDataOfADay: postCall<
    {
      year: number;
      month: number;
      date: number;
      wd_id: string;
      sensor: string;
      group_by: string;
    },
    SensorDayEntry[]
  >('sensors/stats/day', { ...readOnly, schema: schemas.list }),
  getDoorSensorData: (query: { wd_id: string; sensor: string }, ok: Ok<LastSeen>, err: Err) =>
    get(url`sensors/lastseen?wd_id=${query.wd_id}&sensor=${query.sensor}`, ok, err, {
      ...withoutLoader,
      schema: schemas.lastSeen,
    }),
};

export type WarrantyRecord = UserDevice & {
  /** `initial_warranty` is in days. */
  warranty?: {
    warranty_start_date?: string;
    expiry_date?: string;
    initial_warranty?: number;
  } | null;
};

export interface DeviceHealth {
  /** How long it was online. */
  message?: string;
  /** Average in dBm. */
  signalStrength?: number;
}

export interface FeatureSupport {
  /** The reason if there are none. */
  message?: string;
  features?: SupportedFeatures;
}

/** An event of a door, or the value of another sensor for an hour of the day (`_id`). */
export interface SensorDayEntry {
  timestamp?: number | string;
  door?: unknown;
  _id?: number;
  val?: number | null;
}

export interface LastSeen {
  data?: { lastSeen?: unknown; lastSeenValue?: unknown; batteryValue?: unknown };
}
