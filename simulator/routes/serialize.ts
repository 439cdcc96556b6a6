/*
 * Turns the simulator's stored records into the JSON shapes that the routes send, leaving out
 * fields such as passwords and switch histories. Larger shapes are built from smaller ones:
 * summarizeRooms passes a device through serializeDevice, which can embed serializeDeviceInfo, and
 * adds the visible outputs that serializeSwitch has converted. The relations named in `append`
 * decide how deep a device record goes. Records refer to each other by id, so the functions look
 * up the other record and either leave the field out or send null when it is gone.
 */
import { getDeviceType } from '../devices/device-types.ts';
import { getDimmerStep } from '../devices/switch.ts';
import type { Platform } from '../platform.ts';
import type { Device, Home, IrAppliance, SwitchAppliance, User, World } from '../world.ts';

/**
 * Milliseconds in 24 hours. The warranty below adds 365 of them, so it ends one calendar date
 * earlier than a year later if a leap day falls in between.
 */
const DAY = 86_400_000;
/** The home's address on the internet. */
export const publicHomeAddress = '203.0.113.7';

/** A user as other members of the home see them. */
export function serializePerson(world: World, id: string) {
  // The id must belong to a user: for an unknown one `find` gives undefined and the destructuring
  // throws. Picking the fields by name keeps the rest of the record, such as the password, from
  // other members.
  const { _id, name, email, phone } = world.users.find((user) => user._id === id)!;
  return { _id, name, email, phone };
}

/** The homes that the user belongs to now, whatever the token says. */
export const findHomesOf = (world: World, { _id }: User) =>
  world.homes.filter((home) => home.prim_user === _id || home.other_users.includes(_id));

/** The account as its owner sees it. */
export function serializeAccount(world: World, user: User) {
  // Whatever is not named here ends up in `shown` and is sent, so a new private field of User has
  // to be added to this list.
  const {
    password: _password,
    password_change: _change,
    notification_ids: _ids,
    invited_to: _invited,
    google_code: _code,
    ...shown
  } = user;
  // The user stores an appliance id for each kind. A kind whose appliance was deleted keeps its
  // key and gets null.
  const default_appliances = Object.fromEntries(
    Object.entries(user.default_appliances).map(([kind, id]) => [
      kind,
      world.ir_appliances.find(({ _id }) => _id === id) ?? null,
    ]),
  );
  // `default_appliances` must follow the spread, or the stored ids would replace the records found
  // above.
  return { ...shown, default_appliances, homes: findHomesOf(world, user).map(({ _id }) => _id) };
}

/**
 * Gives undefined if the id is null or no room has it. Callers rely on this to send null instead
 * or to leave the room out.
 */
export function findRoomIdAndName(world: World, id: string | null | undefined) {
  const room = world.rooms.find(({ _id }) => _id === id);
  return room && { _id: room._id, name: room.name };
}

/** An output with its device. */
export function findSwitch({ devices }: World, id: unknown) {
  // Outputs are nested in their devices, so the outer loop keeps the device at hand for the
  // result. Devices of all homes are searched; limiting the result to a home is left to the
  // caller.
  for (const device of devices) {
    const output = device.switch_appliances.find(({ _id }) => _id === id);
    if (output) return { device, output };
  }
  return undefined;
}

/** How long an output was on today: hours, minutes and the percentage of the day. */
function measureRunningTime({ history }: SwitchAppliance, now: number) {
  // For example, with on at 23:00 yesterday, off at 01:30, on at 06:00 and now 07:15, the
  // intervals are 90 and 75 minutes. The sum of 165 minutes gives [2, 45, 11].
  let onMs = 0;
  // Counting starts at local midnight. The history must be in order of time, oldest first, because
  // each event closes the interval that began at the one before.
  let since = new Date(now).setHours(0, 0, 0, 0);
  let on = false;
  for (const { event_type, timestamp } of history) {
    // Events before midnight add no time but still set `on`, so an output left on overnight counts
    // from midnight.
    if (timestamp > since) {
      if (on) onMs += timestamp - since;
      since = timestamp;
    }
    on = event_type === 1;
  }
  // An output that is still on has no closing event, so its last interval ends now.
  if (on) onMs += now - since;
  const minutes = Math.floor(onMs / 60_000);
  // The percentage refers to the full 1440 minutes of a day, not to the part that has passed.
  return [Math.floor(minutes / 60), minutes % 60, Math.round((minutes / 1440) * 100)];
}

/** The outputs that the owner has not hidden. */
export const getVisibleOutputs = ({ switch_appliances }: Device) =>
  switch_appliances.filter(({ show_in_app }) => show_in_app);

export function serializeSwitch({ clock }: Platform, device: Device, output: SwitchAppliance) {
  const { history: _history, ...shown } = output;
  // `switch_no` counts from 1 and the arrays from 0, so output 1 uses entry 0 here and in `relays`
  // below. Types without such attributes give undefined, and the field is then left out.
  const attributes = getDeviceType(device.device_type).switch_attribute_struct?.[
    output.switch_no - 1
  ];
  // The status is 0 as long as the device has no relay state. A colour is sent only if the state
  // has one, and then `kelvin` takes precedence over it.
  return {
    ...shown,
    ...(attributes && { switch_attribute_struct: attributes }),
    UDid: device._id,
    device_id: device.wd_id,
    current_status: device.state.switch?.relays[output.switch_no - 1] ?? 0,
    ...(output.switch_type === 'regulator' && { current_dimm: getDimmerStep(device, output) }),
    ...(device.state.color && { current_color: device.kelvin ?? device.state.color.c }),
    runn_hr: measureRunningTime(output, clock.now()),
  };
}

/** A device's type, transports and keys. */
export function serializeDeviceInfo(device: Device) {
  // In the result `device_id` is the `wd_id`, while the record's own `_id` is sent as `UDid`.
  // Optional fields at the end are left out when empty.
  const type = getDeviceType(device.device_type);
  return {
    device_id: device.wd_id,
    device_id2: device.wd_id,
    UDid: device._id,
    device_name: device.device_name,
    dev_type: device.device_type,
    device_Type: type,
    device_config: device.device_config,
    connectivity_type: type.connectivity_type,
    third_party_device_type: type.third_party_device_type,
    reports_power: type.reports_power,
    sensors_capability: type.sensors_capability,
    // Infrared blasters have the capability "IR", but no sensor.
    can_have_sensors: Object.keys(type.sensors_capability).some((sensor) => sensor !== 'IR'),
    can_have_modular_sensors: type.can_have_modular_sensors,
    subscription_topic: type.subscription_topic,
    publish_topic: type.publish_topic,
    wifi_hot_name: device.wifi_hot_name,
    wifi_local_name: device.wifi_local_name,
    apikey: device.apikey,
    apiSecret: device.apiSecret,
    ...(device.encryptKey && { encryptKey: device.encryptKey }),
    ...(device.phone_number && { phone_number: device.phone_number }),
    ...(device.device_pin && { device_pin: device.device_pin }),
    ...(device.state.HS && { health: device.state.HS }),
  };
}

/** A device record with the relations listed in `append`, separated by commas. */
export function serializeDevice(platform: Platform, device: Device, append = '') {
  const { _id, wd_id, device_name, device_type, home, room, notif, meta, registered } = device;
  // Names must match exactly, without spaces after the commas. An empty `append` matches no
  // relation and gives the basic record.
  const relations = append.split(',');
  // A paired device counts only while it is in the same home; otherwise `paired_ud` is left out.
  const dongle = platform.world.devices.find(
    (other) => other._id === device.paired_ud && other.home === home,
  );
  // `room_id` has two forms: the plain id, or with the relation `room` an object with id and name,
  // which becomes null if the room is not found.
  return {
    _id,
    wd_id,
    wubo_device_id: wd_id,
    p_ip: publicHomeAddress,
    device_name,
    device_type,
    display_color: platform.world.rooms.find((one) => one._id === room)?.room_index,
    home_id: home,
    room_id: relations.includes('room') ? (findRoomIdAndName(platform.world, room) ?? null) : room,
    notif,
    is_online: platform.isConnected(device),
    ...(meta && { meta }),
    ...(dongle && { paired_ud: { _id: dongle._id, wd_id: dongle.wd_id } }),
    ...(device.firmware_update && { firmware_update: device.firmware_update }),
    ...(relations.includes('warranty_information') && {
      warranty: {
        warranty_start_date: new Date(registered).toISOString(),
        expiry_date: new Date(registered + 365 * DAY).toISOString(),
        initial_warranty: 365,
      },
    }),
    ...(relations.includes('swappliance') && {
      switch_appliances: device.switch_appliances.map((output) =>
        serializeSwitch(platform, device, output),
      ),
    }),
    ...(relations.includes('wubodevice') && { device_info: serializeDeviceInfo(device) }),
    ...(relations.includes('deviceType') && { deviceType: getDeviceType(device_type) }),
  };
}

/** A home's rooms with their devices and the number of outputs that are on. */
export function summarizeRooms(platform: Platform, home: Home) {
  const { rooms, devices } = platform.world;
  const devicesInHome = devices.filter((device) => device.home === home._id);
  // Only visible outputs are converted and counted. The relation `swappliance` is not requested,
  // because it would bring in the hidden ones too.
  const summarizeDevice = (device: Device) => {
    const outputs = getVisibleOutputs(device);
    const switch_appliances = outputs.map((output) => serializeSwitch(platform, device, output));
    return {
      record: { ...serializeDevice(platform, device, 'wubodevice'), switch_appliances },
      switch_appliances,
      on: switch_appliances.filter(({ current_status }) => current_status).length,
    };
  };
  return {
    rooms: rooms
      .filter((room) => room.home === home._id)
      .map(({ _id, name, room_index, is_away }) => {
        // Two devices with 3 and 1 visible outputs, of which 2 and 0 are on, give 2 active
        // appliances out of 4.
        const devicesInRoom = devicesInHome
          .filter((device) => device.room === _id)
          .map(summarizeDevice);
        // Devices in a room are sent as their device info with the outputs beside it, those
        // without a room as full records. A device whose `room` names no existing room would be in
        // neither list, so deleting a room must also clear that field.
        return {
          room_id: _id,
          room_name: name,
          room_index,
          is_away,
          activeAppliances: devicesInRoom.reduce((sum, { on }) => sum + on, 0),
          totalAppliances: devicesInRoom.reduce(
            (sum, device) => sum + device.switch_appliances.length,
            0,
          ),
          device_info: devicesInRoom.map(({ record, switch_appliances, on }) => ({
            ...record.device_info,
            switch_appliances,
            activeAppliances: on,
          })),
        };
      }),
    other_devices: devicesInHome
      .filter((device) => !device.room)
      .map((device) => summarizeDevice(device).record),
  };
}

/** An infrared appliance with its room and blaster, if they still exist. */
export function serializeAppliance(
  world: World,
  { room_id, paired_ud, ...appliance }: IrAppliance,
) {
  const room = findRoomIdAndName(world, room_id);
  // A blaster that belongs to no home any more counts as gone, even if its record still exists.
  const blaster = world.devices.find(({ _id, home }) => home && _id === paired_ud);
  return {
    ...appliance,
    ...(room && { room_id: room }),
    ...(blaster && {
      paired_ud: { _id: blaster._id, wd_id: blaster.wd_id, device_name: blaster.device_name },
    }),
  };
}
