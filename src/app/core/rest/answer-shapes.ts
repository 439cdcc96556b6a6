/*
 * Reduces an answer of the cloud to what the application can use, chosen by the path that was
 * read. `understood` looks for an entry of `shapes` whose key begins the path and hands its shape
 * and the reply to `fit`. The table is private to this module, so `understood` is the one way in.
 * The constants are shapes that several paths share.
 */
import { fit, Shape } from './shape';

const records: Shape = [{ _id: 'id' }];
/**
 * Used as a list for 'homes/myhomes?append=' and as a single record for 'homes/myhomes?id=', so a
 * change here reaches both answers.
 */
const home: Shape = { _id: 'id', 'prim_user?': { _id: 'id' }, 'other_users?': records };
const device: Shape = { _id: 'id', wd_id: 'id', 'switch_appliances?': records };
/**
 * 'faq/search' answers with this list itself, 'faq/get_range' with a record that holds it under
 * `faq`.
 */
const questions: Shape = [{ question: 'id', answer: 'id' }];
const scenes: Shape = [{ _id: 'id', actions: [{}] }];
/**
 * Applies to the programme lists and to the optional `upid` of a reminder; `program` must be
 * present, but its contents are left open.
 */
const airing: Shape = {
  _id: 'id',
  programid: 'id',
  channelid: 'id',
  starttime: 'number',
  endtime: 'number',
  program: {},
};
/**
 * Shared by the device list and the list of firmware updates, which come grouped by room in the
 * same way.
 */
const devicesByRoom: Shape = {
  'rooms?': [{ room_id: 'id', 'devices?': [device] }],
  'other_devices?': [device],
};

/**
 * What the application cannot do without in the cloud's answers, by the beginning of the path that
 * is read. Records that lack it are left out; an answer that is something else altogether is none.
 */
const shapes: Record<string, Shape> = {
  'users/me': { _id: 'id' },
  'users/get_notification_types': [{ key: 'id', value: 'id' }],
  'users/get_notification_pref': { notification_pref: [] },
  'users/fav_channels': { fav_channels: {} },

  'homes/myhomes?append=': [home],
  'homes/myhomes?id=': home,
  'homes/myhomes?only_ids=': ['id'],
  'homes/my_home_join_requests': [{ _id: 'id', home: { _id: 'id' }, user: { _id: 'id' } }],
  'homes/search_home_for_join': {
    home_data: records,
    own_or_joined_home: records,
    joine_request_data: [{ home: 'id' }],
  },

  'rooms/allmyrooms': [{ home_id: 'id', rooms: records }],
  'rooms/myrooms': { rooms: records },
  'rooms/home_rooms': [
    { 'rooms?': [{ room_id: 'id', 'device_info?': [] }], 'other_devices?': [device] },
  ],

  'userdevices/mydevices': devicesByRoom,
  'userdevices/mydevicefirmwareupdates': devicesByRoom,
  'userdevices/byroom': { switchAppliances: records, 'devicesInfo?': {} },
  'userdevices/device?': device,
  'userdevices/userdevice?': device,
  'userdevices/general_appliances': [{ appname: 'id' }],
  'userdevices/get_ips': {},
  'userdevices/current_device_config': {},
  'userdevices/feature_support': {},
  'userdevices/new_energy_data': [{ _id: 'number', 'avg_energy?': 'number' }],
  'sensors/settings': {},
  'sensors/lastseen': { 'data?': {} },
  'sensors/stats/day': [{}],
  'userdevices/switch/history': [{}],
  'userdevices/basic_switch_details': { rooms: records, switch_appliances: records },
  wubodevicetype: [{ identifier: 'id' }],
  'group_control/groups': records,

  'scenes/get': { scenes, scheduleScens: scenes },
  'schedules/get': records,
  'schedules/history': [{}],
  'scheduleScenes/history': [{}],
  'workflows/get_groups': records,
  'workflows/history': [{}],
  'workflows?': [{ _id: 'id', w_type: 'id', w_actions: [{}] }],
  'usershortcuts?': records,

  'ir_appliances/myapps': { appliances: records, 'devices?': {} },
  'appliances/type/': [{ brand_codeset: {} }],
  'appliances/test_codeset': records,
  'codesets?': [{ _id: 'id', 'version?': 'number', 'keys?': [] }],
  'codesets/latest_version': { current_version: 'number' },
  'epg/searchProviders': [{ id: 'id', name: 'id' }],
  'epg/provider_channel_map?': {
    'data_channels_map?': {},
    'channel_map_version?': 'number',
  },
  'epg/provider_channel_map_latest_version': { channel_map_version: 'number' },
  'epg/programs?': [airing],
  'epg/programs_playing_favch': [airing],
  'epg/searchProgrammes/': [{ doc: { programid: 'id', program: {} } }],
  'epg/searchChannel': [{ id: 'id' }],
  'epg/program_fav?type=info': [{ doc: { fav_program_id: 'id', program: {} } }],
  'epg/program_fav?type=basic': ['id'],
  'epg/my_reminders': [{ _id: 'id', 'upid?': airing }],
  'epg/record_enabled': {},
  'epg/channelMeta_latest_version': { channel_meta_version: 'number' },
  'epg/channelMeta?': {
    'channelLangs?': { languages: [] },
    'channelTypes?': {},
    'channelVersion?': 'number',
    channels: [{ source1_channel_id: 'id' }],
  },

  'camera?': records,
  'notifications/get_all': [{ _id: 'id', data: {} }],
  'notifications/get_unseen_notif_count': 'number',
  'opsupport/ticket': {},
  'opsupport/conversation': [{}],
  opsupport: records,
  'faq/get_categories': ['id'],
  'faq/get_range': { faq: questions },
  'faq/search': questions,
  surveyforms: {
    surveys: [{ _id: 'id', 'survey_sections?': [{ 'questions?': [{ title: 'id' }] }] }],
  },
};

/** What can be read of the answer to a question; undefined when that is nothing. */
export function understood(path: string, reply: unknown): unknown {
  // The first match in the order of the table wins, so a longer key must stand before a shorter
  // one that begins it: 'opsupport/ticket' and 'opsupport/conversation' come before `opsupport`,
  // which would otherwise claim their paths and demand a list of records. A `?` in these keys is a
  // literal character of the path, unlike the one in a shape. It keeps 'codesets?' from matching
  // 'codesets/latest_version'.
  const known = Object.keys(shapes).find((start) => path.startsWith(start));
  // A path without an entry returns its reply unchanged and unchecked, so a new read needs a key
  // in the table before its answer is fitted. The result is `unknown` in both cases, which leaves
  // the typing to the caller.
  return known ? fit(shapes[known]!, reply) : reply;
}
