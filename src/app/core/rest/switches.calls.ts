/*
 * Defines the calls for switches, curtains, thermostats, lights and groups of devices, as rows
 * that return a call. Commands to devices carry a limited lifetime, and several name what they are
 * about with a string made of the device and the part of it that changes. Writes with the same
 * string replace or follow each other, while those with different strings don't affect each other.
 * Edits of records use the record's id for this.
 */
import { schemas } from './answer-schemas';
import { CurtainAction, SwitchCommand } from '../model/command';
import { GroupControl, Mood, SwitchAppliance } from '../model/device';
import { Err, Ok } from '../model/http-error';
import { answerLocally, commandLifetimeMs, get, post, postCall, url, withoutLoader } from './calls';

/** Fields that are undefined are not sent. */
type SwitchEdit = { id: string } & {
  /**
   * Makes each field optional and also accepts an explicit undefined, so a caller can pass
   * optional values on without removing the empty ones first.
   */
  [Field in keyof SwitchAppliance]?: SwitchAppliance[Field] | undefined;
};

/**
 * `event_type` may be a number or a string: a strict comparison with 1 would miss "1".
 */
export interface SwitchHistoryEntry {
  /** 0: turned off; 1: turned on. */
  event_type: number | string;
  timestamp: number;
  username?: string;
}

/**
 * `apl_id` also tells what the write is about, so a reorder concerns each record in its list.
 */
interface ReorderEntry {
  indexAt: number;
  apl_id: string;
}

/** `act` 1: power; 2: temperature; 3: mode; 4: fan speed. */
interface ThermostatCommand {
  type: 'thermostat';
  UDid: string;
  act: 1 | 2 | 3 | 4;
  /**
   * Its meaning depends on `act`: with 2 it is a temperature, with 4 a fan speed.
   */
  val: number;
}

/**
 * `type` also decides through `lightPart` which earlier light commands this one replaces.
 */
export interface LightAction {
  type: string;
  value?: string | number;
  ud_id: string;
  white_channel?: 0 | 1;
  transitionTime?: number;
  patternId?: string;
}

/**
 * `act_type` and `type` together decide through `groupPart` which earlier commands to the group
 * this one replaces.
 */
export interface GroupAction {
  groupControl_id: string;
  /** The ids of the devices' records by output. */
  UDid_dict: Record<string, string>;
  type?: string;
  value?: string | number;
  white_channel?: 0 | 1;
  switch_state?: 0 | 1 | null;
  dimm_value?: number | null;
  act_type?: string;
}

/**
 * Creating a group needs all four fields; editing takes any subset of them.
 */
type GroupRecord = Pick<GroupControl, 'group_type' | 'name' | 'devices' | 'home_id'>;

/**
 * Stands outside the table because two rows share it. Saving light patterns and editing the same
 * switch are therefore writes about the same id.
 */
const postEditSwitch = postCall<SwitchEdit>('userdevices/switch', {}, ({ id }) => [id]);

/**
 * Any type but the brightness one, also a missing one, counts as "look". A colour change thus
 * replaces an earlier colour change but leaves a brightness change alone.
 */
const lightPart = (type = '') => (type === 'MQTT_TOPIC_BRIGHTNESS' ? 'brightness' : 'look');
/**
 * `act_type` is checked first: with "switch" the result is "power", even if `type` is the
 * brightness one.
 */
const groupPart = ({ act_type, type }: GroupAction) =>
  act_type === 'switch' ? 'power' : lightPart(type);

const deviceCommand = { loader: false, vibrate: true, lifetimeMs: commandLifetimeMs };

export const switchCalls = {
  getSwitchHistory: (
    switchId: string,
    time: number | string,
    switchNo: number | string,
    wdId: string,
    ok: Ok<SwitchHistoryEntry[]>,
    err: Err,
    loader = true,
  ) =>
    get(
      url`userdevices/switch/history?switch_id=${switchId}&time=${time}&switch_no=${switchNo}&wd_id=${wdId}`,
      ok,
      err,
      { loader, schema: schemas.list },
    ),
  // Answers with ids and names only, switches and rooms in separate lists.
  getSwitchesDetails: (
    switchIds: string[] | undefined,
    roomIds: string[] | undefined,
    ok: Ok<{ switch_appliances: Named[]; rooms: Named[] }>,
    err: Err,
  ) =>
    get(
      url`userdevices/basic_switch_details?rooms=${roomIds}&switch_appliances=${switchIds}`,
      ok,
      err,
      { schema: schemas.switchDetails },
    ),
  getCurtainsInRoom: (roomId: string, ok: Ok, err: Err) =>
    get(url`userdevices/get_curtains?room=${roomId}`, ok, err),
  postCreateSwitch: postCall<object>('sboards/addswitch'),
  postEditSwitch,
  postSaveLightPatterns: postEditSwitch,
  postSaveReorderedList: postCall<
    ReorderEntry[] | { list: ReorderEntry[]; type: 'room'; home_id: string }
  >('deviceevents/update_apl_position', {}, (body) =>
    (Array.isArray(body) ? body : body.list).map(({ apl_id }) => apl_id),
  ),
  postAutoTurnOffSwitch: postCall<{
    /**
     * Alone decides what the write is about: settings for `switch_no` 1 and 2 of the same record
     * count as writes about the same thing.
     */
    switchapp_id: string;
    status: boolean;
    time: number;
    switch_no?: number;
    device_id?: string;
  }>('deviceevents/auto_off', {}, ({ switchapp_id }) => [switchapp_id]),

  // With no actions there is nothing to sync, so the call is answered locally with an empty object
  // instead of sending a request.
  postOfflineSync: (body: { actions: SwitchCommand[] }, ok: Ok, err: Err) =>
    body.actions.length
      ? post('deviceevents/offline_sync', body, ok, err, {
          loader: false,
          quiet: true,
          silent: true,
        })
      : answerLocally(ok, {}),
  postTriggerCurtain: postCall<CurtainAction>('deviceevents/curtain', deviceCommand),
  postCalibrateCurtain: postCall<object>('deviceevents/curtain_calib', withoutLoader),
  postTriggerThermostat: postCall<ThermostatCommand>(
    'deviceevents/thermostat',
    deviceCommand,
    ({ UDid, act }) => [`thermostat ${UDid} ${act}`],
  ),
  postTurnOffRoom: postCall<{ room: string }>('deviceevents/turnoff_room', {
    lifetimeMs: commandLifetimeMs,
  }),
  postChangeLightsColor: postCall<LightAction>(
    'deviceevents/light_actions',
    { loader: false, lifetimeMs: commandLifetimeMs },
    ({ ud_id, type }) => [`light ${ud_id} ${lightPart(type)}`],
  ),
  postSendSensorConfig: postCall<{ home_id: string; device_id: string; config: unknown }>(
    'deviceevents/config',
    withoutLoader,
    ({ device_id }) => [device_id],
  ),
  postRPCFeature: postCall<{
    wd_id: string;
    wubo_device_id: string;
    action: 'reset' | 'mcurst' | 'delDevice';
  }>('deviceevents/rpc'),
  getDeviceAvailableOnline: (ok: Ok, err: Err, loader = true) =>
    get('deviceevents/is_online', ok, err, { loader, silent: true, quiet: true }),

  getGroupControls: (homeId: string, ok: Ok<GroupControl[]>, err: Err, loader = true) =>
    get(url`group_control/groups?home_id=${homeId}`, ok, err, {
      loader,
      schema: schemas.groups,
    }),
  postCreateGroupControl: postCall<GroupRecord>('group_control/new'),
  postEditGroupControl: postCall<
    { group_control_id: string } & Partial<GroupRecord & { moods: Mood[] }>
  >('group_control/edit', {}, ({ group_control_id }) => [group_control_id]),
  postDeleteGroupControlGroup: postCall<{ group_control_id: string }>(
    'group_control/delete',
    withoutLoader,
    ({ group_control_id }) => [group_control_id],
  ),
  // Written out instead of using `postCall` because the loader depends on an argument; `noLoader`
  // is inverted, so leaving it out shows the loader. Switching group G1 is about "group G1 power"
  // and dimming it about "group G1 brightness", so neither replaces the other.
  postGroupControl: (body: GroupAction, ok: Ok, err: Err, noLoader = false) =>
    post('group_control', body, ok, err, {
      loader: !noLoader,
      vibrate: true,
      lifetimeMs: commandLifetimeMs,
      about: [`group ${body.groupControl_id} ${groupPart(body)}`],
    }),
};

interface Named {
  _id: string;
  name: string;
}
