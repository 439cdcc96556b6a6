/*
 * Builds the simulator's starting state in memory, with its times counted from `now`.
 * `createSeedWorld` first assembles users, homes, rooms, devices and records, then pads the device
 * list, and last walks over the finished list to add history and lock contents. The parts refer to
 * each other by ids written by hand. Device ids follow from the order of the list in
 * `createDevices`, so a device inserted in the middle would redirect scenes, schedules and
 * shortcuts to other devices.
 */
import { updatePower } from './devices/energy.ts';
import { getReadings } from './devices/sensors.ts';
import { getDeviceType } from './devices/device-types.ts';
import { channels, providers } from './tables/channels.ts';
import { listAirings } from './tables/programmes.ts';
import { codesets } from './tables/infrared.ts';
import { newDevice, newHome, deriveSecret, factoryNewDevice } from './world.ts';
import type {
  Device,
  Home,
  IrAppliance,
  LockCredential,
  Notification,
  OutputDetails,
  AutomationRun,
  User,
  World,
} from './world.ts';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/**
 * `more` is spread last, so it can replace any default, as the demo user does with the password.
 * The time zone is that of the machine running the simulator.
 */
const user = (_id: string, name: string, phone: string, more: Partial<User> = {}): User => ({
  _id,
  name,
  email: `${_id}@debrom.example`,
  phone,
  password: 'sunflower',
  gender: '',
  country: 'India',
  timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  default_home: '',
  default_appliances: {},
  loginType: 'password',
  is_demo: 0,
  show_notifications: true,
  notification_pref: ['SCHEDULE', 'REMINDER', 'SECURITY'],
  notification_ids: [],
  ...more,
});
/**
 * The network is named after the home; `addHistory` later copies that name into the configuration
 * of the home's devices.
 */
const home = (_id: string, display_name: string, prim_user: string, more: Partial<Home> = {}) => {
  const wifi_details = [{ ssid: display_name, password: 'open-sesame' }];
  return newHome({ _id, display_name, prim_user, wifi_details, ...more });
};
const room = (_id: string, of: string, name: string, room_type: string, room_index = 0) => {
  return { _id, home: of, name, room_type, room_index, is_away: false };
};

/**
 * `codeset` has to be the `_id` of an entry in the codesets table. The first three units match the
 * remotes in `createRecords`, whose codeset is "codeset-" plus their own id.
 */
const irUnit = (codeset: string, state: Record<string, unknown>) => {
  return { room: 'living-room', codeset, state };
};

/**
 * The world at the start and after a reset. `deviceCount` fills the lake house up to so many
 * devices; `newDeviceCount` adds so many factory-new switches.
 */
export function createSeedWorld(now: number, deviceCount = 0, newDeviceCount = 0): World {
  // Shared tables such as `codesets` and `providers` are cloned, so changes made to one world
  // cannot leak into the tables and survive a reset.
  const world: World = {
    meta: {
      android_app_version: '1.0.0',
      ios_app_version: '1.0.0',
      update_mandate_android: 0,
      update_mandate_ios: 0,
      server_maintenance: 0,
      meta_const: {},
      partner: {},
      display_colors: ['#e0a23c', '#5b8def', '#4fb286', '#c86bd6', '#e0645c'],
    },
    users: [
      user('demo', 'Demo Visitor', '9000000000', {
        password: 'explore-debrom',
        is_demo: 1,
        default_home: 'show-home',
      }),
      user('noor', 'Noor Haddad', '9000000001'),
      user('asha', 'Asha Menon', '9000000002', {
        default_home: 'lake-house',
        google_code: 'google-asha',
      }),
      user('ravi', 'Ravi Kumar', '9000000003', {
        default_home: 'hill-cottage',
        invited_to: ['workshop'],
      }),
      user('meera', 'Meera Joshi', '9000000004', { default_home: 'workshop' }),
      user('tara', 'Tara Singh', '9000000005', {
        default_home: 'workshop',
        loginType: 'google',
        google_code: 'google-tara',
      }),
      user('leo', 'Leo Braun', '9000000006', { default_home: 'old-mill' }),
    ],
    codes: [],
    homes: [
      home('show-home', 'Show Home', 'demo'),
      home('lake-house', 'Lake House', 'asha', {
        other_users: ['ravi'],
        lati: '12.971598',
        longi: '77.594566',
      }),
      home('hill-cottage', 'Hill Cottage', 'ravi', { other_users: ['meera'] }),
      home('workshop', 'Workshop', 'meera', { other_users: ['tara'] }),
      home('old-mill', 'Old Mill', 'leo'),
    ],
    join_requests: [{ _id: 'noor-asks', home: 'lake-house', user: 'noor', status: 'pending' }],
    rooms: [
      room('show-room', 'show-home', 'Living Room', 'Living Room'),
      room('living-room', 'lake-house', 'Living Room', 'Living Room'),
      room('kitchen', 'lake-house', 'Kitchen', 'Kitchen', 1),
      room('bedroom', 'lake-house', 'Bedroom', 'Bedroom', 2),
      room('study', 'lake-house', 'Study', 'study', 3),
      room('garden', 'lake-house', 'Garden', 'other', 4),
      room('cottage-hall', 'hill-cottage', 'Hall', 'hall'),
      room('workbench', 'workshop', 'Workbench', 'other'),
      room('mill-hall', 'old-mill', 'Hall', 'hall'),
      room('mill-loft', 'old-mill', 'Loft', 'other', 1),
    ],
    devices: createDevices(),
    codesets: structuredClone(codesets),
    ir_units: [
      irUnit('codeset-tv', { on: true, volume: 10, channel: 1, muted: false }),
      irUnit('codeset-set-top-box', { on: true, channel: 1 }),
      irUnit('codeset-ac', {
        power_set: 'OFF',
        temp_set: 22,
        mode_set: 'COOL',
        fan_set: 'FAN_AUTO',
      }),
      irUnit('codeset-ac-limits', { power_set: 'OFF', temp_set: 24, mode_set: 'COOL' }),
      ...[
        'epson-projector-2',
        'yamaha-av-receiver-3',
        'pioneer-disc-player-1',
        'roku-media-streamer-2',
        'orient-fan-3',
        'anchor-home-automation-2',
        'provider-3-set-top-box-3',
      ].map((remote) => irUnit(`codeset-${remote}`, { on: false, volume: 10 })),
    ],
    guide: { channel_meta_version: 1, providers: structuredClone(providers) },
    favourites: ['1', '4'].map((id) => ({ user: 'asha', kind: 'channel', id })),
    runs: createRuns(now),
    credentials: [],
    custom_remotes: [],
    group_controls: [],
    reminders: [],
    recordings: [],
    submissions: [],
    ...createRecords(now),
  };
  // Counting starts at the number of lake house devices already present, which is 21. A
  // `deviceCount` of 25 therefore adds Board 21 to Board 24, and one of 21 or less adds nothing.
  for (
    let n = world.devices.filter((one) => one.home === 'lake-house').length;
    n < deviceCount;
    n++
  ) {
    // The id is "b0" and ten hex digits, so Board 21 gets b00000000015. The room index runs from 1
    // to 5, which are the lake house rooms in the list above: Board 21 gives 1 + 1 = 2, the
    // kitchen. Reordering the rooms would place boards in another home.
    const details = {
      wd_id: 'b0' + n.toString(16).padStart(10, '0'),
      device_name: `Board ${n}`,
      device_type: 'SW_3_REL',
      home: 'lake-house',
      room: world.rooms[1 + (n % 5)]!._id,
    };
    // Every third board has its light on. Board 21 becomes "Light 21:Lights:10:on", while Board 22
    // ends after the watts. The socket has an empty type and 0 watts.
    const light = `Light ${n}:Lights:10${n % 3 === 0 ? ':on' : ''}`;
    const outputs = parseOutputs(`${light}, Fan ${n}:Ceiling Fans:60, Socket ${n}::0`);
    world.devices.push(newDevice(details, outputs));
  }
  for (let n = 1; n <= newDeviceCount; n++) {
    // The prefix "c0" keeps these ids apart from the "b0" boards and the "a4cf12" devices.
    const wd_id = 'c0' + n.toString(16).padStart(10, '0');
    world.devices.push(factoryNewDevice({ wd_id, device_type: 'SW_1_REL' }));
  }
  // Both passes go over `world.devices`, so they come after the loops that push to it; otherwise
  // the added boards would have no history.
  addHistory(world, now);
  addLockData(world, now);
  return world;
}

/**
 * Parses outputs written as "NAME:TYPE:WATTS", optionally followed by ":on" or a dimmer's number of
 * steps.
 */
const parseOutputs = (text: string): OutputDetails[] =>
  text.split(', ').map((output) => {
    // "Bedroom Fan:Table Fans:45:3" gives 45 watts and `dimming_steps` 3, and "Ceiling
    // Light:Lights:40:on" gives `on` instead. Without a fourth part neither field is set. Names
    // must not contain ":" or ", ", because those split the text.
    const [name = '', appliance_type = '', watts, more] = output.split(':');
    const state = more === 'on' ? { on: true } : more ? { dimming_steps: Number(more) } : {};
    return { name, appliance_type, active_wattage: Number(watts), ...state };
  });

function createDevices(): Device[] {
  // Counts the calls of `put`, and so numbers the devices in list order. Add new devices after the
  // existing `put` calls to keep the ids used elsewhere valid.
  let count = 0;
  // Turns "home/room" and "NAME = OUTPUTS" into a device. A place without a slash, such as
  // "lake-house", leaves the room null, and details without " = " give a device with no outputs.
  // `more` comes last and can override the rest.
  const put = (place: string, device_type: string, details: string, more: Partial<Device> = {}) => {
    const [home = '', room = null] = place.split('/');
    const [device_name = '', outputs] = details.split(' = ');
    // The count is written as six hex digits: the twelfth device, the porch light, becomes
    // a4cf1200000c. The factory-new devices start at a4cf12000101, so they would collide only
    // after 256 calls.
    const wd_id = `a4cf12${(++count).toString(16).padStart(6, '0')}`;
    const device = { wd_id, device_name, device_type, home, room, ...more };
    return newDevice(device, outputs ? parseOutputs(outputs) : []);
  };
  // The front door and its dongle hold this same key, each under the id of the other. The lock is
  // the 18th device (a4cf12000012) and the dongle the 19th (a4cf12000013), so moving either breaks
  // the pair.
  const doorKey = deriveSecret('doorKey').slice(0, 32);
  const feature = (data: Record<string, unknown>) => ({ supported: true, data });
  // The order of this list decides the ids. For example, the living room board is a4cf12000001,
  // the kitchen sensors are a4cf12000007 and the living room blaster is a4cf12000009.
  return [
    put(
      'lake-house/living-room',
      'SW_3_REL',
      'Living Room Board = Ceiling Light:Lights:40:on, Fan:Ceiling Fans:70, TV:TV:120:on',
      {
        firmware_update: { target: { version: '2.5.0' } },
        features: {
          increased_switch_delay: feature({ isEnabled: false }),
          disable_led_lights: feature({ isEnabled: true }),
        },
      },
    ),
    put(
      'lake-house/living-room',
      'TOUCH_DIMMER',
      'Living Room Dimmer = Wall Light:Lights:15, Floor Lamp:Lights:25:on',
    ),
    put(
      'lake-house/bedroom',
      'TOUCH_DIMMER',
      'Bedroom Dimmer = Reading Light:Lights:9, Bedroom Fan:Table Fans:45:3',
      { encryptKey: deriveSecret('encryptKey').slice(0, 32) },
    ),
    put('lake-house/bedroom', 'CHROMA', 'Bedside Light = Bedside Light:Lights:12:on', {
      state: { color: { c: '#ffc400', b: 200, wc: 0, p: 0 } },
    }),
    put('lake-house/bedroom', 'CURTAIN_DRIVER', 'Bedroom Curtain', {
      state: { curt: { pos: 30 } },
    }),
    put('lake-house/bedroom', 'THERMOSTAT', 'Thermostat', {
      state: { tmst: { p: 1, t: 24, rt: 26.5, m: 0, f: 0 } },
    }),
    put('lake-house/kitchen', 'SENSOR_HUB', 'Kitchen Sensors', {
      state: {
        sns: {
          temphumid: [{ v: '26.4,48' }],
          mot: [{ v: '0' }],
          lux: [{ v: '512' }],
          gas: [{ v: '120' }],
          dust: [{ v: '256' }],
        },
      },
    }),
    put('lake-house/kitchen', 'DOOR_SENSOR', 'Kitchen Door', {
      state: { sns: { door: [{ v: '1' }], bat: [{ v: '87' }] } },
    }),
    put('lake-house/living-room', 'WUBO_QIR', 'Living Room Blaster'),
    put('lake-house/garden', 'SMART_MOTOR', 'Garden Pump = Garden Pump:Water Pump:750', {
      phone_number: '9000000100',
      device_pin: '4321',
    }),
    // Reachable only over LAN, only over the broker, and not at all.
    put('lake-house/study', 'SW_1_REL', 'Study Lamp = Study Lamp:Lights:10', { broker: false }),
    put('lake-house/garden', 'SW_1_REL', 'Porch Light = Porch Light:Lights:18', { lan: false }),
    put('lake-house/study', 'SW_1_REL', 'Attic Fan = Attic Fan:Ceiling Fans:60', {
      broker: false,
      lan: false,
    }),
    put('lake-house', 'WUBO_HEAVY_PLUG', 'Water Heater = Water Heater:Geysers:2000'),
    put(
      'hill-cottage/cottage-hall',
      'SW_3_REL',
      'Cottage Board = Hall Light:Lights:20, Hall Fan:Ceiling Fans:60, Radio:Audio System:15',
    ),
    put('workshop/workbench', 'SW_1_REL', 'Workbench Lamp = Workbench Lamp:Lights:30'),
    put(
      'show-home/show-room',
      'SW_3_REL',
      'Show Board = Show Light:Lights:40:on, Show Fan:Ceiling Fans:70, Show Socket:Kettle:1200',
    ),
    put('lake-house', 'SMART_LOCK', 'Front Door', {
      paired_ud: 'ud-a4cf12000013',
      offline_keys: { a4cf12000013: doorKey },
    }),
    put('lake-house', 'SMART_DONGLE', 'Lock Dongle', {
      offline_keys: { a4cf12000012: doorKey },
    }),
    put('lake-house', 'SMART_LOCK_PRO', 'Back Door'),
    put('lake-house', 'SMART_GATEWAY', 'Lock Gateway'),
    put('lake-house/garden', 'SMART_CAM', 'Garden Camera', {
      meta: { ty_dev_id: 'camera-garden', ty_home_id: 'lake-house' },
      device_config: { ip: '192.168.4.33', timezoneId: 'Asia/Kolkata', 103: false, 146: '0' },
    }),
    // Two devices of the same name, and a dimmer whose steps are not whole percentages.
    put('old-mill/mill-hall', 'CURTAIN_DRIVER', 'Blind', { state: { curt: { pos: 0 } } }),
    put('old-mill/mill-loft', 'CURTAIN_DRIVER', 'Blind', { state: { curt: { pos: 100 } } }),
    put(
      'old-mill/mill-loft',
      'TOUCH_DIMMER',
      'Loft Dimmer = Loft Lamp:Lights:9, Loft Fan:Ceiling Fans:45:9',
    ),
    // Lights for a group; the bulb has no adjustable white.
    put('old-mill/mill-hall', 'CHROMA', 'Chandelier = Chandelier:Lights:24:on', {
      state: { color: { c: '#bb88ff', b: 255, wc: 0, p: 0 } },
    }),
    put('old-mill/mill-hall', 'COLORS_BULB', 'Night Light = Night Light:Lights:5', {
      state: { color: { c: '#ffb000', b: 128, wc: 0, p: 0 } },
    }),
    // A lock without a dongle, and one with remote unlock turned off.
    put('lake-house', 'SMART_LOCK', 'Shed Door'),
    put('lake-house', 'SMART_LOCK_PRO', 'Cellar Door'),
    // Factory-new devices, one for each way of adding a device.
    factoryNewDevice({ wd_id: 'a4cf12000101', device_type: 'SW_3_REL' }),
    factoryNewDevice({ wd_id: 'a4cf12000102', device_type: 'WUBO_HEAVY_PLUG' }),
    factoryNewDevice({ wd_id: 'a4cf12000103', device_type: 'SMART_LOCK' }),
    factoryNewDevice({ wd_id: 'a4cf12000104', device_type: 'SMART_MOTOR', device_pin: '8765' }),
    factoryNewDevice({ wd_id: 'a4cf12000105', device_type: 'SMART_CAM' }),
    factoryNewDevice({ wd_id: 'a4cf12000106', device_type: 'WUBO_MOTOR', device_pin: '2468' }),
    factoryNewDevice({ wd_id: 'a4cf12000107', device_type: 'QUEX_1_US' }),
    factoryNewDevice({ wd_id: 'a4cf12000108', device_type: 'SMART_LOCK_PRO' }),
    factoryNewDevice({ wd_id: 'a4cf12000109', device_type: 'SMART_GATEWAY' }),
  ];
}

/** Asha's scenes, schedules, remotes and notifications. */
function createRecords(now: number) {
  const home = 'lake-house';
  const user = 'asha';
  // Spread first into each scene, so that a later field can replace a shared one: the nameless
  // scene moves to the old mill that way.
  const author = { user: { _id: user, name: 'Asha Menon' }, homeId: home, isActive: true };
  // Switch numbers start at 1 and follow the order of the outputs in `createDevices`. Switch 3 of
  // a4cf12000001 has the id a4cf12000001-3 and is the board's TV.
  const switchAction = (
    wd_id: string,
    switch_no: number,
    switch_state: number,
    room_id: string,
  ) => ({
    UDid: `ud-${wd_id}`,
    device: wd_id,
    actionType: 'switchAction',
    act_type: 'switch',
    switch_appliance_id: `${wd_id}-${switch_no}`,
    switch_no,
    switch_state,
    type: null,
    schedule_scene_type: null,
    room_id,
  });
  // The actions of the scenes below reuse these, with state 1 for on and 0 for off. Movie Night
  // thus turns the ceiling light off and the TV on.
  const light = (state: number) => switchAction('a4cf12000001', 1, state, 'living-room');
  const tv = (state: number) => switchAction('a4cf12000001', 3, state, 'living-room');
  const bedside = switchAction('a4cf12000004', 1, 0, 'bedroom');
  // Used for both the scheduled scene and its action, so the two cannot drift apart.
  const morning = { hour: 6, mins: 30, days: [1, 2, 3, 4, 5] };
  // The time 18:30 is also set in `findNextDusk` and `createRuns`, and it stands in a
  // notification's text. All of them have to change together.
  const dusk = { hour: 18, mins: 30, days: [0, 1, 2, 3, 4, 5, 6], isRepeat: true };

  // The id also decides the codeset: "tv" leads to "codeset-tv", which needs an entry in the
  // codesets table. Each of these remotes is paired with the blaster, the ninth device.
  const remote = (_id: string, name: string, type: string, brand: string): IrAppliance => {
    const placed = { home, room_id: 'living-room', paired_ud: 'ud-a4cf12000009' };
    return { _id, name, type, brand, ...placed, remote_codeset: `codeset-${_id}`, meta: {} };
  };
  // A higher `n` is an older ticket, and the answer always comes after the question. Ticket 2 gets
  // number 1002, was created 60 hours ago and was answered 40 hours ago.
  const ticket = (n: number, title: string, status: string, message: string) => ({
    _id: `ticket-${n}`,
    user,
    ticket_number: 1000 + n,
    title,
    status,
    customer_comments: 'It worked until yesterday.',
    createdAt: now - n * 30 * HOUR,
    conversation: [{ message, from: 'wubo' as const, timestamp: now - n * 20 * HOUR }],
  });
  // `texts` holds three parts separated by " | ": the group, the heading and the message. The age
  // in hours is also part of the id, so two notices for the same hour would share one.
  const notice = (hoursAgo: number, type: string, texts: string, more = {}): Notification => {
    const [superType = '', notif_heading = '', notif_message = ''] = texts.split(' | ');
    const data = { superType, notif_heading, notif_message, ...more };
    const display_time = now - hoursAgo * HOUR;
    // With the ages used below, the notices up to 26 hours old are unseen and those from 30 hours
    // on are seen.
    const seen = hoursAgo > 28;
    return { _id: `notice-${hoursAgo}`, user, type, seen, action_taken: false, display_time, data };
  };

  return {
    ir_appliances: [
      remote('tv', 'Living Room TV', 'TV', 'Samsung'),
      {
        ...remote('set-top-box', 'Set Top Box', 'Set Top Box', 'Tata Sky'),
        stb_provider_id: 'provider-1',
      },
      remote('ac', 'Living Room AC', 'Air Conditioner', 'Daikin'),
    ],
    scenes: [
      {
        ...author,
        _id: 'movie-night',
        sceneName: 'Movie Night',
        no_of_apps: 2,
        actions: [light(0), tv(1)],
      },
      {
        ...author,
        _id: 'good-night',
        sceneName: 'Good Night',
        no_of_apps: 3,
        actions: [light(0), tv(0), bedside],
      },
      // Early versions saved scenes without a name.
      { ...author, homeId: 'old-mill', _id: 'nameless', no_of_apps: 0, actions: [] },
    ],
    scheduleScens: [
      {
        ...author,
        ...morning,
        _id: 'wake-up',
        scheduleSceneName: 'Wake Up',
        no_of_apps: 1,
        actions: [
          { ...switchAction('a4cf12000002', 1, 1, 'living-room'), ...morning, isRepeat: true },
        ],
      },
    ],
    schedules: [
      {
        ...switchAction('a4cf1200000c', 1, 1, 'garden'),
        ...dusk,
        _id: 'porch-at-dusk',
        homeId: home,
        id: 'a4cf1200000c-1',
        isActive: true,
      },
    ],
    workflow_groups: [
      {
        _id: 'hot-days',
        home_id: home,
        name: 'Hot Days',
        starts_at: 900,
        ends_at: 1900,
        room_id: 'kitchen',
      },
    ],
    workflows: [
      {
        _id: 'too-warm',
        home_id: home,
        device_id: 'ud-a4cf12000007',
        w_group: 'hot-days',
        w_type: 'temp_above',
        trigger_value: '30',
        sensor_no: 0,
        enabled: true,
        w_actions: [{ type: 'scene', scene_id: 'good-night', sceneName: 'Good Night' }],
      },
    ],
    cameras: [
      {
        _id: 'gate-camera',
        home_id: home,
        name: 'Gate',
        owner: user,
        accessable_users: [user],
        room_id: 'garden',
        camera_type: 1,
        connectivity_type: 3,
        protocol: 'rtsp',
        meta: { brand: 'Other', model: 'Other', model_number: '' },
        url: '192.168.1.64',
        udp_offline_port: 554,
        use_online: true,
        udp_online_port: 5540,
        paired_device: 'ud-a4cf12000001',
        udp_auth_username: 'viewer',
        udp_auth_password: 'open@gate',
      },
    ],
    shortcuts: [
      { _id: 'shortcut-scene', user, home, type: 'scene' as const, scene: 'movie-night' },
      {
        _id: 'shortcut-switch',
        user,
        home,
        type: 'switch' as const,
        switch_appliance: 'a4cf12000001-1',
      },
      {
        _id: 'shortcut-remote',
        user,
        home,
        type: 'remote' as const,
        ir: { ir_appliance: 'tv', meta: { name: 'POWER', checked: true } },
      },
    ],
    tickets: [
      ticket(1, 'No Notifications', 'in_process', 'Which phone do you use?'),
      ticket(2, 'Reminders are not working', 'completed', 'This is repaired now.'),
    ],
    notifications: [
      notice(1, 'JOIN_HOME_REQUEST', 'Homes | Join request | Noor Haddad asks to join Lake House', {
        join_home_request: 'noor-asks',
      }),
      notice(2, 'SCHEDULE', 'Schedules | Porch Light | The porch light turns on at 18:30', {
        schedule: { scheduleId: 'porch-at-dusk', action_time: findNextDusk(now) },
      }),
      notice(3, 'SECURITY', 'Security | Kitchen Door | The kitchen door was opened'),
      notice(26, 'TICKET_UPDATE_COMPLETED', 'Support | Reminders | Your complaint is resolved', {
        ticketId: 'ticket-2',
      }),
      notice(30, 'SCENE', 'Scenes | Good Night | Good Night was played'),
      notice(31, 'REMINDER', 'Reminder | City Quiz | City Quiz starts on News Seven', {
        epg_reminder_id: 'city-quiz-reminder',
        reminder: createQuizReminder(now - 31 * HOUR),
      }),
      notice(32, 'SUPPORT', 'Support | No Notifications | You have an answer', {
        ticketId: 'ticket-1',
      }),
      notice(33, 'DOOR_BELL', 'Door Bell | Someone is at the gate | It rang at Lake House', {
        home_id: home,
      }),
    ],
  };
}

/** When the porch light turns on next. */
function findNextDusk(now: number) {
  // Works in the machine's local time, while the result is written in UTC.
  const dusk = new Date(now);
  dusk.setHours(18, 30, 0, 0);
  // At exactly 18:30 the answer is already tomorrow. `setDate` rolls over at the end of a month
  // and keeps the clock time at 18:30 when summer time starts or ends, which adding 24 hours would
  // not.
  if (dusk.getTime() <= now) dusk.setDate(dusk.getDate() + 1);
  return dusk.toISOString();
}

/** The data of a reminder for the next quiz, including the key codes that tune the set-top box. */
function createQuizReminder(now: number) {
  // "News Seven" is the special name that the channels table gives to "Reel 24". The `!` here and
  // below only silences the type checker, so renaming the channel, the quiz or the codeset makes
  // building the world fail.
  const channel = channels.find(({ channelname }) => channelname === 'News Seven')!;
  // The caller passes the time of the notification, 31 hours back, so the quiz is looked up around
  // that moment and not around the present.
  const quiz = listAirings(channel, now).find(({ programid }) => programid === 'city-quiz')!;
  const box = codesets.find(({ _id }) => _id === 'codeset-set-top-box')!;
  const { protocol, proto_name, len, wave_gap, type: stb_type, keys } = box;
  // The number 107 agrees with the guide of provider-1, which the set-top box uses. Its numbers
  // start at 101, and the three film channels before News Seven take two each, 101 to 106. The
  // digits are then looked up one by one in the first key table and joined with commas, so "107"
  // gives three codes in the order 1, 0, 7.
  return {
    upid: quiz._id,
    programid: quiz.programid,
    programname: quiz.program.name,
    starttime: quiz.starttime,
    channelname: channel.channelname,
    channelno: 107,
    codes: [...'107'].map((digit) => keys[0]![digit]).join(','),
    ir_appliance_id: 'set-top-box',
    wd_id: 'a4cf12000009',
    paired_ud: 'ud-a4cf12000009',
    protocol,
    proto_name,
    len,
    wave_gap,
    stb_type,
  };
}

/** The history of a schedule and of a routine. */
function createRuns(now: number): AutomationRun[] {
  // `at` is in milliseconds and is stored as ISO text. `more` comes last, so a failure replaces
  // the default `success: true`.
  const run = (of: string, n: number, at: number, name: string, more = {}): AutomationRun => ({
    _id: `${of}-run-${n}`,
    of,
    action_time: new Date(at).toISOString(),
    success: true,
    action: true,
    switch_appliance_id: { _id: '', name },
    ...more,
  });
  const failed = (fail_reason: string) => ({ success: false, fail_reason });
  // Today's dusk may still lie ahead. The runs count back from it by at least one day, so each of
  // them is in the past.
  const dusk = new Date(now);
  dusk.setHours(18, 30, 0, 0);
  // For a count of 3 this gives 3, 2, 1. The numbers are used as ages, so the largest comes first
  // and the list runs from old to new.
  const oldestFirst = (count: number) => Array.from({ length: count }, (_, n) => count - n);
  // The porch light ran once a day for 45 days. The wake-up scene has a run every two hours, going
  // back 90 hours: odd numbers are the wall light, multiples of 3 have `action` false, and
  // multiples of 7 failed.
  return [
    ...oldestFirst(45).map((days) => {
      // `setDate` changes the date it is called on, so it works on a copy and `dusk` stays the
      // fixed starting point. It returns milliseconds, which is what `run` expects.
      const at = new Date(dusk).setDate(dusk.getDate() - days);
      // Yesterday's run failed with a server error, and those 11, 22, 33 and 44 days ago because
      // the device was not connected. The other 40 succeeded.
      const more =
        days === 1
          ? failed('Internal Server Error')
          : days % 11 === 0
            ? failed('Device is not connected')
            : {};
      return run('porch-at-dusk', days, at, 'Porch Light', more);
    }),
    ...oldestFirst(45).map((n) =>
      run('wake-up', n, now - n * 2 * HOUR, n % 2 ? 'Wall Light' : 'Floor Lamp', {
        action: n % 3 > 0,
        ...(n % 7 === 0 && failed('Device is not connected')),
      }),
    ),
  ];
}

/** Adds past energy use, sensor readings and switching. */
function addHistory(world: World, now: number) {
  // Midnight in local time, in milliseconds. It separates the daily energy entries from the hourly
  // ones.
  const today = new Date(now).setHours(0, 0, 0, 0);
  for (const device of world.devices) {
    // Factory-new devices have no home in the list, so they end up with no networks.
    const networks = world.homes.find(({ _id }) => _id === device.home)?.wifi_details ?? [];
    const isOnWifi = getDeviceType(device.device_type).connectivity_type !== 4;
    const wifi = isOnWifi ? networks.map(({ ssid }) => ({ ssid })) : [];
    // The device's own configuration is spread after `wifi` and wins, so the garden camera keeps
    // its address and settings. Registration lies 100 days back, before the oldest of the 92 days
    // of energy use below.
    Object.assign(device, {
      metered: now,
      started: now - 3 * DAY,
      registered: now - 100 * DAY,
      device_config: { wifi, ...device.device_config },
    });
    for (const [sensor, value] of getReadings(device)) {
      // Gives 37 readings per sensor, one an hour, from the oldest to the one at `now`.
      for (let hour = 36; hour >= 0; hour--) {
        // The wave is 0 at hour 0, so the newest reading equals the device's current value. At
        // hour 6 it is sin(1.5) * 3, rounded to 3, so a value of 26 was 29 then. The door
        // alternates between 0 and 1 instead, and sensors outside the list stay constant.
        const wave = ['temp', 'hum', 'lux', 'gas'].includes(sensor) ? Math.sin(hour / 4) * 3 : 0;
        const was = sensor === 'door' ? (value + hour) % 2 : value + Math.round(wave);
        device.readings.push({ at: now - hour * HOUR, sensor, value: was });
      }
    }
    updatePower(device);
    // Devices that do not report power get neither energy entries nor a switching history, since
    // both follow this line.
    if (!getDeviceType(device.device_type).reports_power) continue;
    // Adds up all outputs, whether on or off. The living room board comes to 40 + 70 + 120 = 230
    // watts.
    const watts = device.switch_appliances.reduce((sum, output) => sum + output.active_wattage, 0);
    // Stepping a date back by calendar days keeps each entry at local midnight, even across a
    // change of summer time.
    const day = new Date(today);
    for (let back = 1; back <= 92; back++) {
      day.setDate(day.getDate() - 1);
      // Amounts to two to five hours at full load, depending on the day of the month. On the 15th,
      // 15 % 4 is 3, so the 230-watt board used 230 * 3600 * 5 = 4,140,000 joules.
      const joules = watts * 3600 * (2 + (day.getDate() % 4));
      // Each step goes further into the past, so the entry is put in front to keep the list in
      // ascending order.
      device.energy.unshift({ from: day.getTime(), joules });
    }
    // Covers just the full hours of today: at 9:20 the last entry is the one from 8:00. Each
    // stands for 10 to 50 minutes at full load; for 8:00 and 230 watts that is 230 * 600 * 4 =
    // 552,000 joules.
    for (let from = today; from + HOUR <= now; from += HOUR) {
      device.energy.push({ from, joules: watts * 600 * (1 + (new Date(from).getHours() % 5)) });
    }
    device.switch_appliances.forEach((output, index) => {
      // Relays are in the same order as the outputs. A device without switch state is recorded as
      // off.
      const event_type = device.state.switch?.relays[index] ? 1 : 0;
      // The first output was switched one hour ago, the second two hours ago, and so on, but not
      // before midnight. At 1:30 the first gets 0:30 and the second is held at 0:00.
      const timestamp = Math.max(today, now - (index + 1) * HOUR);
      output.history.push({ event_type, timestamp, username: index === 0 ? 'Asha Menon' : '' });
    });
  }
}

/** Fills the third-party locks and the vendor cloud's records of them. */
function addLockData({ credentials, devices }: World, now: number) {
  for (const device of devices) {
    const { _id: UDid, device_name, device_type, home, inside } = device;
    // Leaves out locks that are still factory-new, because they have no home and therefore no
    // records yet.
    if (!home || !inside || getDeviceType(device_type).third_party_device_type !== 1) continue;
    const lockData = deriveSecret('lockData', UDid).slice(0, 32);
    // The record and the lock itself get the same value, so the two sides agree.
    device.lock_record = { lockData };
    inside.lockData = lockData;
    // Record types with their ages in hours.
    const events = '7:80 4:79 26:78 17:53 26:52 28:30 26:29 26:5 19:5 4:3 26:2'.split(' ');
    inside.log = events.map((event) => {
      // "7:80" is record type 7, 80 hours ago. The list starts with the oldest event, and the log
      // keeps that order.
      const [recordType = 0, hoursAgo = 0] = event.split(':').map(Number);
      // Events carry the time of the lock's own clock. If it runs five minutes ahead, an event
      // from three hours ago is stamped 2 hours and 55 minutes before `now`.
      return { recordType, operateDate: now + inside.clock_ahead_ms - hoursAgo * HOUR };
    });
    // Only this lock gets remote unlock and credentials here. It is picked by its name, so
    // renaming it in `createDevices` would leave it without them.
    if (device_name !== 'Back Door') continue;
    inside.remote_unlock = true;
    // Writes each credential twice, into the lock and into the world's list, under the same number
    // and period. Adding to one side alone would make them disagree.
    const addCredential = (
      kind: LockCredential['kind'],
      number: string,
      on: object,
      days = [0, 0],
    ) => {
      // Offsets are in days from `now`, and 0 stays 0 instead of becoming the present moment. The
      // cleaner's [-10, 20] runs from ten days ago to twenty days ahead, while the default stores
      // 0 for both ends.
      const [start = 0, end = 0] = days.map((from) => from && now + from * DAY);
      inside.credentials.push({ kind, number, start, end });
      credentials.push({ _id: `${kind}-${number}`, UDid, startDate: start, endDate: end, ...on });
    };
    const finger = '2718281828';
    const code = '482913';
    const card = '3141592653';
    const thumb = { fingerprintId: 501, fingerprintName: "Asha's Thumb" };
    addCredential('fingerprint', finger, { ...thumb, fingerprintNumber: finger });
    const cleaner = { keyboardPwdId: 502, keyboardPwdName: 'Cleaner', keyboardPwdType: 3 };
    addCredential('passcode', code, { ...cleaner, keyboardPwd: code }, [-10, 20]);
    addCredential('card', card, { cardId: 503, cardNumber: card, cardName: 'Spare Card' });
  }
}
