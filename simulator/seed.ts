import { showPower } from './devices/energy.ts';
import { typeOf } from './devices/types.ts';
import { newDevice, secret } from './world.ts';
import type {
  Device,
  Home,
  IrAppliance,
  Notification,
  Output,
  Room,
  SceneAction,
  User,
  World,
} from './world.ts';

const HOUR = 3_600_000;

/** The world as it is at the start and after each reset; `size` makes the lake house a home of so many devices. */
export function seededWorld(now: number, size = 0): World {
  const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const user = (_id: string, name: string, phone: string, more: Partial<User> = {}): User => ({
    _id,
    name,
    email: `${_id}@debrom.example`,
    phone,
    password: 'sunflower',
    gender: '',
    country: 'India',
    timezone,
    default_home: '',
    default_appliances: {},
    loginType: 'password',
    is_demo: 0,
    show_notifications: true,
    notification_pref: ['SCHEDULE', 'SECURITY'],
    notification_ids: [],
    ...more,
  });
  const home = (
    _id: string,
    display_name: string,
    prim_user: string,
    more: Partial<Home> = {},
  ): Home => ({
    _id,
    name: _id,
    display_name,
    prim_user,
    other_users: [],
    wifi_details: [{ ssid: display_name, password: 'open-sesame' }],
    away_mode: false,
    mqttPassword: secret('mqttPassword', _id).slice(0, 24),
    ...more,
  });
  const room = (
    _id: string,
    of: string,
    name: string,
    room_type: string,
    room_index: number,
  ): Room => ({
    _id,
    home: of,
    name,
    room_type,
    room_index,
    is_away: false,
  });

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
      user('demo', 'Demo Visitor', '9000000000', { is_demo: 1, default_home: 'show-home' }),
      user('noor', 'Noor Haddad', '9000000001'),
      user('asha', 'Asha Menon', '9000000002', { default_home: 'lake-house' }),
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
    ],
    join_requests: [{ _id: 'noor-asks', home: 'lake-house', user: 'noor', status: 'pending' }],
    rooms: [
      room('show-room', 'show-home', 'Living Room', 'Living Room', 0),
      room('living-room', 'lake-house', 'Living Room', 'Living Room', 0),
      room('kitchen', 'lake-house', 'Kitchen', 'Kitchen', 1),
      room('bedroom', 'lake-house', 'Bedroom', 'Bedroom', 2),
      room('study', 'lake-house', 'Study', 'study', 3),
      room('garden', 'lake-house', 'Garden', 'other', 4),
      room('cottage-hall', 'hill-cottage', 'Hall', 'hall', 0),
      room('workbench', 'workshop', 'Workbench', 'other', 0),
    ],
    devices: seededDevices(),
    ir_appliances: [],
    scenes: [],
    scheduleScens: [],
    shortcuts: [],
    notifications: [],
  };
  for (let n = world.devices.filter(({ home }) => home === 'lake-house').length; n < size; n++) {
    const wd_id = 'b0' + n.toString(16).padStart(10, '0');
    const { _id } = world.rooms[1 + (n % 5)]!;
    world.devices.push(
      newDevice(
        {
          wd_id,
          device_name: `Board ${n}`,
          device_type: 'SW_3_REL',
          home: 'lake-house',
          room: _id,
        },
        [
          { name: `Light ${n}`, appliance_type: 'Lights', active_wattage: 10, on: n % 3 === 0 },
          { name: `Fan ${n}`, appliance_type: 'Ceiling Fans', active_wattage: 60 },
          { name: `Socket ${n}` },
        ],
      ),
    );
  }
  seedAutomations(world, now);
  seedPast(world, now);
  return world;
}

function seededDevices(): Device[] {
  const out = (
    name: string,
    appliance_type: string,
    active_wattage: number,
    more: Partial<Output> = {},
  ) => ({
    name,
    appliance_type,
    active_wattage,
    ...more,
  });
  let made = 0;
  const put = (
    place: string,
    device_type: string,
    device_name: string,
    outputs: Output[] = [],
    more: Partial<Device> = {},
  ) => {
    const [home = '', room = null] = place.split('/');
    const wd_id = `a4cf12${(++made).toString(16).padStart(6, '0')}`;
    return newDevice({ wd_id, device_name, device_type, home, room, ...more }, outputs);
  };
  const on = { on: true };
  return [
    put(
      'lake-house/living-room',
      'SW_3_REL',
      'Living Room Board',
      [
        out('Ceiling Light', 'Lights', 40, on),
        out('Fan', 'Ceiling Fans', 70),
        out('TV', 'TV', 120, on),
      ],
      {
        features: {
          increased_switch_delay: { supported: true, data: { isEnabled: false } },
          disable_led_lights: { supported: true, data: { isEnabled: true } },
        },
      },
    ),
    put('lake-house/living-room', 'TOUCH_DIMMER', 'Living Room Dimmer', [
      out('Wall Light', 'Lights', 15),
      out('Floor Lamp', 'Lights', 25, { dimming_steps: 5, on: true }),
    ]),
    put(
      'lake-house/bedroom',
      'TOUCH_DIMMER',
      'Bedroom Dimmer',
      [
        out('Reading Light', 'Lights', 9),
        out('Bedroom Fan', 'Table Fans', 45, { dimming_steps: 3 }),
      ],
      { encryptKey: secret('encryptKey').slice(0, 32) },
    ),
    put('lake-house/bedroom', 'CHROMA', 'Bedside Light', [out('Bedside Light', 'Lights', 12, on)], {
      state: { color: { c: '#ffc400', b: 200, wc: 0, p: 0 } },
    }),
    put('lake-house/bedroom', 'CURTAIN_DRIVER', 'Bedroom Curtain', [], {
      device_config: { crps: 1 },
      features: {
        curtain_inverse_mode_support: { supported: true, data: { isEnabled: false } },
        curtain_opertaion_mode_support: { supported: true, data: { value: 1 } },
      },
      state: { curt: { pos: 30 } },
    }),
    put('lake-house/bedroom', 'THERMOSTAT', 'Thermostat', [], {
      state: { tmst: { p: 1, t: 24, rt: 26.5, m: 0, f: 0 } },
    }),
    put('lake-house/kitchen', 'SENSOR_HUB', 'Kitchen Sensors', [], {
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
    put('lake-house/kitchen', 'DOOR_SENSOR', 'Kitchen Door', [], {
      notif: [
        { k: 'door', v: 0, a: true },
        { k: 'door', v: 1, a: false },
        { k: 'bat', a: true },
      ],
      state: { sns: { door: [{ v: '1' }], bat: [{ v: '87' }] } },
    }),
    put('lake-house/living-room', 'WUBO_QIR', 'Living Room Blaster'),
    put(
      'lake-house/garden',
      'SMART_MOTOR',
      'Garden Pump',
      [out('Garden Pump', 'Water Pump', 750)],
      {
        phone_number: '9000000100',
        state: { health: 2 },
      },
    ),
    // One on the home network alone, one on the broker alone, one on neither.
    put('lake-house/study', 'SW_1_REL', 'Study Lamp', [out('Study Lamp', 'Lights', 10)], {
      broker: false,
    }),
    put('lake-house/garden', 'SW_1_REL', 'Porch Light', [out('Porch Light', 'Lights', 18)], {
      lan: false,
    }),
    put('lake-house/study', 'SW_1_REL', 'Attic Fan', [out('Attic Fan', 'Ceiling Fans', 60)], {
      broker: false,
      lan: false,
    }),
    put('lake-house', 'WUBO_HEAVY_PLUG', 'Water Heater', [out('Water Heater', 'Geysers', 2000)]),
    put('hill-cottage/cottage-hall', 'SW_3_REL', 'Cottage Board', [
      out('Hall Light', 'Lights', 20),
      out('Hall Fan', 'Ceiling Fans', 60),
      out('Radio', 'Audio System', 15),
    ]),
    put('workshop/workbench', 'SW_1_REL', 'Workbench Lamp', [out('Workbench Lamp', 'Lights', 30)]),
    put('show-home/show-room', 'SW_3_REL', 'Show Board', [
      out('Show Light', 'Lights', 40, on),
      out('Show Fan', 'Ceiling Fans', 70),
      out('Show Socket', 'Kettle', 1200),
    ]),
  ];
}

function seedAutomations(world: World, now: number) {
  const blaster = 'ud-a4cf12000009';
  const appliance = (_id: string, name: string, type: string, brand: string): IrAppliance => ({
    _id,
    home: 'lake-house',
    name,
    type,
    brand,
    room_id: 'living-room',
    paired_ud: blaster,
    remote_codeset: `codeset-${_id}`,
    meta: {},
  });
  world.ir_appliances.push(
    appliance('tv', 'Living Room TV', 'TV', 'Samsung'),
    {
      ...appliance('set-top-box', 'Set Top Box', 'Set Top Box', 'Tata Sky'),
      stb_provider_id: 'provider-1',
    },
    appliance('ac', 'Living Room AC', 'Air Conditioner', 'Daikin'),
  );

  const asha = { _id: 'asha', name: 'Asha Menon' };
  const turn = (wd_id: string, switch_no: number, switch_state: number): SceneAction => ({
    UDid: `ud-${wd_id}`,
    device: wd_id,
    actionType: 'switchAction',
    act_type: 'switch',
    switch_appliance_id: `${wd_id}-${switch_no}`,
    switch_no,
    switch_state,
    type: null,
    schedule_scene_type: null,
    room_id: world.devices.find((device) => device.wd_id === wd_id)?.room,
  });
  const days = [1, 2, 3, 4, 5];
  const scene = { homeId: 'lake-house', isActive: true, user: asha };
  world.scenes.push(
    {
      ...scene,
      _id: 'movie-night',
      sceneName: 'Movie Night',
      no_of_apps: 2,
      actions: [turn('a4cf12000001', 1, 0), turn('a4cf12000001', 3, 1)],
    },
    {
      ...scene,
      _id: 'good-night',
      sceneName: 'Good Night',
      no_of_apps: 3,
      actions: [turn('a4cf12000001', 1, 0), turn('a4cf12000001', 3, 0), turn('a4cf12000004', 1, 0)],
    },
  );
  world.scheduleScens.push({
    ...scene,
    _id: 'wake-up',
    scheduleSceneName: 'Wake Up',
    no_of_apps: 1,
    hour: 6,
    mins: 30,
    days,
    actions: [{ ...turn('a4cf12000002', 1, 1), hour: 6, mins: 30, days, isRepeat: true }],
  });

  const shortcut = { user: 'asha', home: 'lake-house' };
  world.shortcuts.push(
    { ...shortcut, _id: 'shortcut-scene', type: 'scene', scene: 'movie-night' },
    { ...shortcut, _id: 'shortcut-switch', type: 'switch', switch_appliance: 'a4cf12000001-1' },
    {
      ...shortcut,
      _id: 'shortcut-remote',
      type: 'remote',
      ir: { ir_appliance: 'tv', meta: { name: 'POWER', checked: true } },
    },
  );

  const notice = (
    _id: string,
    type: string,
    hoursAgo: number,
    data: Notification['data'],
    seen = false,
  ): Notification => ({
    _id,
    user: 'asha',
    type,
    seen,
    action_taken: false,
    display_time: now - hoursAgo * HOUR,
    data,
  });
  world.notifications.push(
    notice('notice-join', 'JOIN_HOME_REQUEST', 1, {
      superType: 'Homes',
      notif_heading: 'Join request',
      notif_message: 'Noor Haddad asks to join Lake House',
      join_home_request: 'noor-asks',
    }),
    notice('notice-door', 'SECURITY', 3, {
      superType: 'Security',
      notif_heading: 'Kitchen Door',
      notif_message: 'The kitchen door was opened',
    }),
    notice(
      'notice-scene',
      'SCENE',
      30,
      { superType: 'Scenes', notif_heading: 'Good Night', notif_message: 'Good Night was played' },
      true,
    ),
  );
}

/** Today by hours and thirty-five days before it, and what was switched this morning. */
function seedPast(world: World, now: number) {
  const today = new Date(now).setHours(0, 0, 0, 0);
  for (const device of world.devices) {
    device.metered = now;
    showPower(device);
    if (!typeOf(device.device_type).reports_power) continue;
    const watts = device.switch_appliances.reduce((sum, output) => sum + output.active_wattage, 0);
    const day = new Date(today);
    for (let back = 1; back <= 35; back++) {
      day.setDate(day.getDate() - 1);
      device.energy.unshift({
        from: day.getTime(),
        joules: watts * 3600 * (2 + (day.getDate() % 4)),
      });
    }
    for (let from = today; from + HOUR <= now; from += HOUR) {
      device.energy.push({ from, joules: watts * 600 * (1 + (new Date(from).getHours() % 5)) });
    }
    device.switch_appliances.forEach((output, at) => {
      const on = device.state.switch?.relays[at] === 1;
      const since = Math.max(today, now - (at + 1) * HOUR);
      output.history.push({
        event_type: on ? 1 : 0,
        timestamp: since,
        username: at === 0 ? 'Asha Menon' : '',
      });
    });
  }
}
