/*
 * Describes, as plain data, the least that the cloud's responses must contain; the calls pick an
 * entry of `schemas` by name. A string names the kind of a value, a list holds the schema of its
 * elements, and a key ending in `?` may be missing. An empty record or list leaves its contents
 * open. The constants are parts that several entries share, so a stricter constant tightens all of
 * them. `satisfies` checks the entries but keeps their names, so a misspelt one does not compile.
 */
import { Schema } from './schema';

const records: Schema = [{ _id: 'id' }];
/**
 * Both kinds of user may be missing, but a `prim_user` that is there needs an `_id`.
 */
const home: Schema = { _id: 'id', 'prim_user?': { _id: 'id' }, 'other_users?': records };
/**
 * Used for a single device as well as inside rooms, so requiring another key here affects those
 * lists, too.
 */
const device: Schema = { _id: 'id', wd_id: 'id', 'switch_appliances?': records };
const questions: Schema = [{ question: 'id', answer: 'id' }];
/**
 * Has no `_id`, because `tickets` adds it for the list while a single ticket is accepted without
 * one.
 */
const ticket: Schema = { title: 'text', ticket_number: 'text', customer_comments: 'text' };
/**
 * Serves for `scenes` and `scheduleScens` alike; `actions` must be there, but what an action
 * contains is left open.
 */
const scenes: Schema = [{ _id: 'id', actions: [{}] }];
const airing: Schema = {
  _id: 'id',
  programid: 'id',
  channelid: 'id',
  starttime: 'number',
  endtime: 'number',
  program: {},
};
/**
 * Both lists are optional, so a response with nothing but `other_devices` fits, and so does a room
 * that has a `room_id` and no devices.
 */
const devicesByRoom: Schema = {
  'rooms?': [{ room_id: 'id', 'devices?': [device] }],
  'other_devices?': [device],
};

/** The required parts of the cloud's responses, by what they contain. */
export const schemas = {
  records,
  home,
  device,
  deviceConfig: { 'device_config?': { network: 'text', version: 'text' } },
  deviceHealth: { message: 'text', 'signalStrength?': 'number' },
  deviceNotifications: { _id: 'id', 'notif?': [{ k: 'id' }] },
  devicesByRoom,
  questions,
  user: { _id: 'id' },
  notificationTypes: [{ key: 'id', value: 'id' }],
  notificationPreferences: { notification_pref: [] },
  favouriteChannels: { fav_channels: {} },
  homes: [home],
  ids: ['id'],
  joinRequests: [{ _id: 'id', home: { _id: 'id' }, user: { _id: 'id' } }],
  homeSearch: {
    home_data: records,
    own_or_joined_home: records,
    joine_request_data: [{ home: 'id' }],
  },
  roomsByHome: [{ home_id: 'id', rooms: records }],
  rooms: { rooms: records },
  createdRoom: { room: { _id: 'id' } },
  homeRooms: [{ 'rooms?': [{ room_id: 'id', 'device_info?': [] }], 'other_devices?': [device] }],
  roomSwitches: { switchAppliances: records, 'devicesInfo?': {} },
  groups: [{ _id: 'id', devices: [{ switch_appliance: 'id' }] }],
  applianceNames: [{ appname: 'id' }],
  record: {},
  energy: [{ _id: 'number', 'avg_energy?': 'number' }],
  lastSeen: { 'data?': {} },
  list: [{}],
  switchDetails: { rooms: records, switch_appliances: records },
  deviceTypes: [{ identifier: 'id' }],
  scenes: { scenes, scheduleScens: scenes },
  workflows: [{ _id: 'id', w_type: 'id', w_actions: [{}] }],
  appliances: { appliances: records, 'devices?': {} },
  brands: [{ brand_codeset: {} }],
  codesets: [{ _id: 'id', 'version?': 'number', 'keys?': [] }],
  codesetVersion: { current_version: 'number' },
  providers: [{ id: 'id', name: 'id' }],
  providerMap: {
    'data_channels_map?': {},
    'channel_map_version?': 'number',
  },
  providerMapVersion: { channel_map_version: 'number' },
  airings: [airing],
  foundProgrammes: [{ doc: { programid: 'id', program: {} } }],
  foundChannels: [{ id: 'id' }],
  favouriteProgrammes: [{ doc: { fav_program_id: 'id', program: {} } }],
  reminders: [{ _id: 'id', 'upid?': airing }],
  channelsVersion: { channel_meta_version: 'number' },
  channels: {
    'channelLangs?': { languages: [] },
    'channelTypes?': {},
    'channelVersion?': 'number',
    channels: [{ source1_channel_id: 'id' }],
  },
  notifications: [
    { _id: 'id', data: { superType: 'text', notif_heading: 'text', notif_message: 'text' } },
  ],
  ticket,
  tickets: [{ _id: 'id', ...ticket }],
  number: 'number',
  questionsOfCategory: { faq: questions },
  surveys: {
    surveys: [{ _id: 'id', 'survey_sections?': [{ 'questions?': [{ title: 'id' }] }] }],
  },
} satisfies Record<string, Schema>;
