import type { Page } from '@playwright/test';
import {
  answerDialog,
  dialog,
  expect,
  findCloud,
  holdAnswer,
  shown,
  switchButton,
  tabButton,
  test,
  tile,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';

const livingRoomBoard = 'a4cf12000001';
const livingRoomDimmer = 'a4cf12000002';
const heater = 'a4cf1200000e';

const roomNames = (page: Page) => shown(page).locator('rooms-room-tile .name');
/** The number in a room's ring: its active outputs. */
const count = (page: Page, room: string) => tile(page, room).locator('.ring b');
/** Opens a room, or the dialog that unlocks it. */
const open = (page: Page, room: string) =>
  tile(page, room)
    .getByRole('button', { name: `${room},` })
    .click();
const press = (page: Page, where: string, name: string) =>
  tile(page, where).getByRole('button', { name }).click();

async function openTab(page: Page, platform: Platform, room = 'Living Room') {
  await platform.signIn(page);
  await page.getByRole('tab', { name: 'Devices' }).click();
  await expect(count(page, room)).toHaveText(/\d/);
}

/** Starts the application without the cloud, with a cached home. */
async function startOffline(page: Page, platform: Platform) {
  await openTab(page, platform);
  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.post('power', { cloud: false, broker: false });
  await page.goto(`${platform.url}/app/rooms`);
  await expect(page.getByRole('button', { name: 'GO ONLINE' })).toBeVisible();
}

/** Moves devices to another room, or to none. */
async function moveTo(platform: Platform, room_id: string | null, devices: string[]) {
  for (const id of devices) await platform.ask('asha', 'userdevices/userdevice', { id, room_id });
}

const lanCommands = async (platform: Platform, ...devices: string[]) =>
  (await platform.sent('device', '/api/switch'))
    .filter(({ method, device }) => method === 'POST' && devices.includes(String(device)))
    .map(({ body }) => body);

test('words in names are not broken on narrow phones in large text', async ({ page, platform }) => {
  const name = 'Entertainment Conservatory';
  const [board] = (await platform.device(livingRoomBoard)).switch_appliances;
  await platform.ask('asha', 'userdevices/switch', { id: board!._id, name });
  await platform.ask('asha', 'rooms/myroom', { room: 'living-room', name, room_type: 'living' });
  await page.setViewportSize({ width: 360, height: 740 });
  await openTab(page, platform, name);
  await page.addStyleTag({
    content: `:root:root {
      --type-body: 400 21px/1.4 var(--font);
      --type-label: 600 19.5px/1.3 var(--font);
    }`,
  });
  /** The number of lines that the name takes. */
  const lines = () =>
    tile(page, name)
      .locator('.name')
      .evaluate((element) => {
        const text = document.createRange();
        text.selectNodeContents(element.querySelector('span') ?? element);
        return new Set([...text.getClientRects()].map(({ top }) => top)).size;
      });
  expect(await lines()).toBe(2);
  await open(page, name);
  await expect(tile(page, name).getByRole('button', { name: `Settings ${name}` })).toBeVisible();
  expect(await lines()).toBe(2);
});

test('a room’s counter follows the reports of its devices', async ({ page, platform }) => {
  await openTab(page, platform);
  await expect(roomNames(page)).toHaveText([
    'Living Room',
    'Kitchen',
    'Bedroom',
    'Study',
    'Garden',
  ]);
  await expect(count(page, 'Living Room')).toHaveText('3');
  await expect(count(page, 'Study')).toHaveText('-');
  await platform.post('report', { device: livingRoomBoard, payload: { relays: [0, 0, 1] } });
  await expect(count(page, 'Living Room')).toHaveText('2');
  await platform.post('report', { device: livingRoomBoard, payload: { relays: [1, 1, 1] } });
  await expect(count(page, 'Living Room')).toHaveText('4');
});

test('a room is turned off by the cloud after a confirmation', async ({ page, platform }) => {
  await openTab(page, platform);
  await press(page, 'Living Room', 'Switch Off');
  await expect(dialog(page)).toContainText('this switches off all the appliances in Living Room');
  await answerDialog(page, 'Cancel');
  expect(await platform.sent('cloud', 'turnoff_room')).toEqual([]);
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await expect(count(page, 'Living Room')).toHaveText('0');
  const { devices } = await platform.world();
  expect(devices.find(({ wd_id }) => wd_id === livingRoomBoard)?.state.switch?.relays).toEqual([
    0, 0, 0,
  ]);

  await platform.post('report', { device: livingRoomBoard, payload: { relays: [1, 1, 0] } });
  await platform.post('report', { device: livingRoomDimmer, payload: { relays: [1, 0] } });
  await expect(count(page, 'Living Room')).toHaveText('3');
  await platform.post('power', { devices: { [livingRoomDimmer]: { broker: false } } });
  platform.expectLog(/424/);
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await answerDialog(page, 'Okay', 'Turned Off Only Reachable Devices');
  await answerDialog(page, 'Okay', 'Device Unreachable');
  await expect(count(page, 'Living Room')).toHaveText('1');
});

test('a room stays on if turning it off is refused or hangs', async ({ page, platform }) => {
  await openTab(page, platform);
  platform.expectLog(/500/);
  const path = 'deviceevents/turnoff_room';
  await platform.post('fault', { path, status: 500, body: { err: 'Busy' } });
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await answerDialog(page, 'Okay', 'Busy');
  await expect(dialog(page)).toHaveCount(0);
  await expect(count(page, 'Living Room')).toHaveText('3');

  const away = { [livingRoomBoard]: { lan: false }, [livingRoomDimmer]: { lan: false } };
  platform.expectLog(/ERR_CONNECTION/);
  await platform.post('power', { devices: away });
  await page.route(/turnoff_room/, () => undefined);
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await expect(page.getByText('See whether it worked')).toBeVisible({ timeout: 15_000 });
  await expect(count(page, 'Living Room')).toHaveText('3');
});

test('a room is turned off over the LAN if the cloud hangs or is unreachable', async ({
  page,
  platform,
}) => {
  await openTab(page, platform);
  const turnOff = async () => {
    await press(page, 'Living Room', 'Switch Off');
    await answerDialog(page, 'Switch Off');
  };
  const relays = async () => (await platform.device(livingRoomBoard)).state.switch?.relays;
  await platform.post('fault', { path: 'deviceevents/turnoff_room', hang: true });
  await turnOff();
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await expect(count(page, 'Living Room')).toHaveText('0');
  expect(await relays()).toEqual([0, 0, 0]);

  await platform.post('report', { device: livingRoomBoard, payload: { relays: [1, 1, 0] } });
  await expect(count(page, 'Living Room')).toHaveText('2');
  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.post('power', { cloud: false });
  await turnOff();
  await expect.poll(relays).toEqual([0, 0, 0]);
});

test('away from home, a lamp is switched on soon after its room was turned off late', async ({
  page,
  platform,
}) => {
  await openTab(page, platform);
  await platform.post('power', { devices: { [livingRoomBoard]: { lan: 'hang' } } });
  await platform.post('fault', { path: 'deviceevents/turnoff_room', holdMs: 4000 });
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await expect(count(page, 'Living Room')).toHaveText('0', { timeout: 10_000 });
  await open(page, 'Living Room');
  await switchButton(page, 'Ceiling Light').click();
  const relays = async () => (await platform.device(livingRoomBoard)).state.switch?.relays;
  await expect.poll(relays, { timeout: 15_000 }).toEqual([1, 0, 0]);
});

test('the user is told when the cloud turns a room off late, after a lamp was turned on', async ({
  page,
  platform,
}) => {
  await openTab(page, platform);
  await platform.post('fault', { path: 'deviceevents/turnoff_room', holdMs: 8000 });
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  // Over the LAN, as the cloud does not answer.
  await expect(count(page, 'Living Room')).toHaveText('0');
  await open(page, 'Living Room');
  await switchButton(page, 'Ceiling Light').click();
  await expect(switchButton(page, 'Ceiling Light')).toHaveAttribute('aria-pressed', 'true');
  const message = toast(page, 'An earlier tap may have taken effect late');
  await expect(message).toBeVisible({ timeout: 15_000 });
});

test('a lamp that is turned on while its room is turned off is counted', async ({
  page,
  platform,
}) => {
  await openTab(page, platform);
  const release = await holdAnswer(page, /turnoff_room/);
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await expect(count(page, 'Living Room')).toHaveText('0');
  await platform.post('report', { device: livingRoomBoard, payload: { relays: [1, 0, 0] } });
  await expect(count(page, 'Living Room')).toHaveText('1');
  await release();
  await expect(count(page, 'Living Room')).toHaveText('1');
});

test('lamps that others turn on after a room was turned off stay on, also without an answer', async ({
  page,
  platform,
}) => {
  const turnOn = (no: number) =>
    platform.ask('ravi', 'deviceevents/switch', {
      device: livingRoomBoard,
      userdevice: `ud-${livingRoomBoard}`,
      switch_no: String(no),
      act_type: 'switch',
      switch_state: 1,
    });
  const relays = async () => (await platform.device(livingRoomBoard)).state.switch?.relays;
  const path = 'deviceevents/turnoff_room';
  await openTab(page, platform);
  await platform.post('fault', { path, delayMs: 4500 });
  // When the devices have reported that they are off, the answer is not needed any more.
  const aborted = page.waitForEvent('requestfailed', (request) => request.url().includes(path));
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await expect(count(page, 'Living Room')).toHaveText('0');
  await turnOn(1);
  await aborted;
  expect(await relays()).toEqual([1, 0, 0]);
  expect(await lanCommands(platform, livingRoomBoard, livingRoomDimmer)).toEqual([]);

  // The cloud did nothing: the lamps that were on are turned off one by one over the LAN.
  await platform.post('fault', { path, hang: true });
  await expect(count(page, 'Living Room')).toHaveText('1');
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await turnOn(2);
  await expect(count(page, 'Living Room')).toHaveText('2');
  await expect(count(page, 'Living Room')).toHaveText('1');
  expect(await relays()).toEqual([0, 1, 0]);
});

test('without the cloud, rooms are shown that only the dashboard has loaded', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await expect(page.locator('home-counters')).toContainText(/[1-9]/);
  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.post('power', { cloud: false, broker: false });
  await page.goto(`${platform.url}/app/rooms`);
  await expect(tile(page, 'Living Room')).toContainText('5');
});

test('without the cloud, the open tab asks the devices in rooms what is on', async ({
  page,
  platform,
}) => {
  await openTab(page, platform);
  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.post('power', { cloud: false, broker: false });
  await platform.post('phone', { resume: true });
  await page.getByRole('button', { name: 'Go to Offline Mode' }).click();
  await tabButton(page, 'Devices').click();
  for (const [relays, on] of [
    [[1, 1, 1], '4'],
    [[0, 0, 0], '1'],
  ] as const) {
    await platform.post('report', { device: livingRoomBoard, payload: { relays } });
    await platform.post('phone', { resume: true });
    await expect(count(page, 'Living Room')).toHaveText(on);
  }
});

test('without the cloud a room is turned off over the LAN, except unreachable devices', async ({
  page,
  platform,
}) => {
  const { devices } = await platform.world();
  const pump = devices.find(({ device_name }) => device_name === 'Garden Pump')!;
  await moveTo(platform, null, [pump._id]);
  await startOffline(page, platform);
  await expect(tile(page, 'Front Door')).toBeVisible();
  await expect(tile(page, 'Garden Pump')).toHaveCount(0);
  const turnAllOff = 'key=0&value=0';
  await platform.post('power', { devices: { [livingRoomDimmer]: { lan: false } } });
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await expect(dialog(page)).toContainText('Turned Off Only Reachable Devices');
  await expect(dialog(page)).toContainText(
    'Tried to turn off all the available(reachable) devices in the room, but unable to turn of unreachable devices',
  );
  await answerDialog(page, 'Okay');
  expect(await lanCommands(platform, livingRoomBoard, livingRoomDimmer)).toEqual([turnAllOff]);
  await expect(count(page, 'Living Room')).toHaveText('1');

  await platform.post('power', { devices: { [livingRoomDimmer]: { lan: true } } });
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await expect(count(page, 'Living Room')).toHaveText('0');
  expect(await lanCommands(platform, livingRoomDimmer)).toEqual([turnAllOff]);

  const bedroom = devices.filter(({ room }) => room === 'bedroom').map(({ wd_id }) => wd_id);
  const unreachable = Object.fromEntries(bedroom.map((id) => [id, { lan: false }]));
  await platform.post('power', { devices: unreachable });
  await press(page, 'Bedroom', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await expect(dialog(page)).toContainText('Turned Off Only Reachable Devices');
  await answerDialog(page, 'Okay');

  await press(page, 'Bedroom', 'Lock');
  await answerDialog(page, 'Lock');
  await expect(dialog(page)).toContainText('Unable to communicate with one/more Device(s)');
  await answerDialog(page, 'Okay');

  await platform.post('power', { cloud: true, broker: true });
  await platform.post('phone', { network: true });
  await expect(tile(page, 'Garden Pump')).toBeVisible();
});

test('one unreachable device among forty does not delay the others', async ({ page, platform }) => {
  await platform.post('reset', { devices: 60 });
  const boards = async () =>
    (await platform.world()).devices.filter(({ device_name }) => device_name.startsWith('Board'));
  await moveTo(
    platform,
    'living-room',
    (await boards()).map(({ _id }) => _id),
  );

  await startOffline(page, platform);
  await platform.post('power', { devices: { [livingRoomDimmer]: { lan: 'hang' } } });
  await press(page, 'Living Room', 'Switch Off');
  await answerDialog(page, 'Switch Off');
  await expect(count(page, 'Living Room')).toHaveText('1');
  const relays = (await boards()).map(({ state }) => state.switch?.relays);
  expect(relays).toEqual(Array(relays.length).fill([0, 0, 0]));
  expect(relays.length).toBeGreaterThanOrEqual(38);
});

test('a locked room opens only after it is unlocked', async ({ page, platform }) => {
  await openTab(page, platform);
  await press(page, 'Kitchen', 'Lock');
  await expect(dialog(page)).toContainText('Lock Room?');
  await expect(dialog(page)).toContainText('Any motion in Kitchen is notified on locking room');
  const release = await holdAnswer(page, /home_rooms/);
  await answerDialog(page, 'Lock');
  await expect(
    tile(page, 'Kitchen').getByRole('button', { name: 'Kitchen, locked' }),
    'before the list is loaded again',
  ).toBeVisible();
  await release();
  await open(page, 'Kitchen');
  await expect(dialog(page)).toContainText(
    'Any motion in Kitchen will not ve notified on unlocking room',
  );
  await answerDialog(page, 'Unlock');
  await open(page, 'Kitchen');
  await expect(page).toHaveURL(/SwitchesInRoomPage$/);
  const lockRequests = await platform.sent('cloud', 'rooms/set_away');
  expect(lockRequests.map(({ body }) => body)).toEqual([
    { room_id: 'kitchen', is_away: true, home_id: 'lake-house' },
    { room_id: 'kitchen', is_away: false, home_id: 'lake-house' },
  ]);
});

test('a room’s lock survives lost and late answers and a restart', async ({ page, platform }) => {
  const lockedRoom = (room: string) =>
    tile(page, room).getByRole('button', { name: `${room}, locked` });
  await openTab(page, platform);
  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.post('fault', { path: 'rooms/set_away', lost: true });
  await press(page, 'Bedroom', 'Lock');
  await answerDialog(page, 'Lock');
  // The result is unknown until the next request.
  await expect(page.getByText('See whether it worked')).toBeVisible();
  await expect(lockedRoom('Bedroom')).toBeVisible();
  await expect(dialog(page, 'Error')).toHaveCount(0);

  await tabButton(page, 'Home').click();
  const release = await holdAnswer(page, /home_rooms/);
  await tabButton(page, 'Devices').click();
  await press(page, 'Kitchen', 'Lock');
  const newerAnswer = page.waitForResponse(/home_rooms/);
  await answerDialog(page, 'Lock');
  await newerAnswer;
  await release();
  await expect(lockedRoom('Kitchen')).toBeVisible();

  await platform.post('power', { cloud: false, broker: false });
  await page.reload();
  await expect(lockedRoom('Kitchen')).toBeVisible();
  await expect(lockedRoom('Bedroom')).toBeVisible();
});

test('a switch without a room works over the cloud, and over the LAN by preference or without the cloud', async ({
  page,
  platform,
}) => {
  await openTab(page, platform);
  const heaterButton = tile(page, 'Water Heater').locator('.ring');
  const isOn = (on: boolean) => expect(heaterButton).toHaveAttribute('aria-pressed', String(on));
  await expect(tile(page, 'Water Heater').getByRole('img', { name: 'Unreachable' })).toHaveCount(0);
  await heaterButton.click();
  await isOn(true);
  expect(await platform.sent('cloud', 'deviceevents/switch')).toHaveLength(1);

  const preference = page.getByRole('switch', { name: 'Control switches using Local Network' });
  await preference.click();
  await expect(dialog(page)).toContainText(
    'All switches will be controlled using your home Wi-Fi, enable this when the internet connectivity is unavailable',
  );
  await answerDialog(page, 'Okay');
  await expect(preference).toBeChecked();
  await expect(heaterButton).toHaveAttribute('aria-busy', 'false');
  await heaterButton.click();
  await isOn(false);
  expect(await lanCommands(platform, heater)).toEqual(['key=1&value=0']);
  expect(await platform.sent('cloud', 'deviceevents/switch')).toHaveLength(1);
  await preference.click();
  await expect(
    page.getByText('Switches will now be operated using internet if available'),
  ).toBeVisible();
  await expect(preference).not.toBeChecked();

  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.post('power', { cloud: false, broker: false });
  await page.reload();
  await expect(page.getByRole('button', { name: 'GO ONLINE' })).toBeVisible();
  await expect
    .poll(async () => (await platform.sent('device', '/api/switch')).at(-1)?.method)
    .toBe('GET');
  await heaterButton.click();
  await isOn(true);
  expect(await lanCommands(platform, heater)).toEqual(['key=1&value=0', 'key=1&value=1']);

  await findCloud(page, platform, 'GO ONLINE');
  await expect(page.getByText('App is back Online!')).toBeVisible();
  await expect(preference).toBeVisible();
});

test('a camera plays at the address that can be reached, or an error explains why not', async ({
  page,
  platform,
}) => {
  await openTab(page, platform);
  const played = async () => (await platform.sent('phone', 'video')).map(({ address }) => address);
  await press(page, 'Gate', 'Gate');
  await expect.poll(played).toEqual(['rtsp://viewer:open%40gate@192.168.1.64:554']);

  /** Answers the next request with one camera, and opens it. */
  async function tap(camera: object) {
    await platform.post('fault', { path: 'camera', body: [{ ...baseCamera, ...camera }] });
    await tabButton(page, 'Home').click();
    await tabButton(page, 'Devices').click();
    await press(page, 'Yard', 'Yard');
  }
  const baseCamera = {
    _id: 'yard-camera',
    name: 'Yard',
    camera_type: 1,
    connectivity_type: 3,
    protocol: 'rtsp',
    url: '10.0.0.9',
    udp_offline_port: 554,
  };
  const paired_device = { _id: 'plug', p_ip: '203.0.113.7' };
  await tap({ paired_device, udp_online_port: 5540 });
  await expect.poll(played).toContain('rtsp://203.0.113.7:5540');
  await tap({ paired_device, udp_online_port: 1 });
  await expect(dialog(page)).toContainText('Make sure that camera is connected');
  await answerDialog(page, 'Okay');
  await tap({ connectivity_type: 2 });
  await expect(dialog(page)).toContainText('Camera cannot be opened, try again later');
  expect(await played()).toHaveLength(2);
});

test('the order of rooms and switches can be changed', async ({ page, platform }) => {
  const rows = () => page.locator('page-swtiches-reorder-list ion-item');
  /** Drags the first row below the second and saves, while the list below is being reloaded. */
  async function reorder(
    opener: string,
    path: string,
    reload: () => Promise<unknown>,
    expectedOrder: string[],
  ) {
    const pendingRequest = { path, delayMs: 2000 };
    await platform.post('fault', pendingRequest);
    const answered = page.waitForResponse(new RegExp(path));
    await reload();
    await shown(page).getByRole('button', { name: opener }).click();
    await expect(page.getByText('Drag items to Rearrange')).toBeVisible();
    const handle = (await rows().first().locator('ion-reorder').boundingBox())!;
    const [x, y] = [handle.x + handle.width / 2, handle.y + handle.height / 2];
    const rowHeight = (await rows().nth(1).boundingBox())!.height;
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(x, y + rowHeight / 2, { steps: 5 });
    await page.mouse.move(x, y + rowHeight * 1.2, { steps: 5 });
    await page.mouse.up();
    // Ionic moves the rows visually during the drag; the list changes after it.
    await expect(rows()).toHaveText(expectedOrder);
    await answered;
    await platform.post('fault', { ...pendingRequest, delayMs: 4000 });
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('List Reordered')).toBeVisible();
    await expect(rows()).toHaveCount(0);
  }

  await openTab(page, platform);
  const rooms = ['Kitchen', 'Living Room', 'Bedroom', 'Study', 'Garden'];
  const changeTabs = async () => {
    await tabButton(page, 'Home').click();
    await tabButton(page, 'Devices').click();
  };
  await reorder('Reorder Rooms', 'rooms/home_rooms', changeTabs, rooms);
  // Before the cloud has answered.
  await expect(roomNames(page)).toHaveText(rooms, { timeout: 2000 });
  await page.reload();
  await expect(roomNames(page)).toHaveText(rooms);

  await open(page, 'Living Room');
  const switches = ['Wall Light', 'Ceiling Light', 'Fan', 'Floor Lamp', 'TV'];
  const names = shown(page).locator('ui-live-switch-tile .name');
  await expect(names).toHaveCount(5);
  const reopen = async () => {
    await shown(page).locator('ion-back-button').click();
    await open(page, 'Living Room');
  };
  await reorder('Reorder', 'userdevices/byroom', reopen, switches);
  await expect(names).toHaveText(switches, { timeout: 2000 });
  const [, { body }] = (await platform.sent('cloud', 'update_apl_position')) as [
    object,
    { body: object },
  ];
  expect(body).toContainEqual({ indexAt: 0, apl_id: `${livingRoomDimmer}-1` });
});

test('a room that another phone has deleted leaves the list that is being ordered', async ({
  page,
  platform,
}) => {
  const attic = { name: 'Attic', room_type: 'Kitchen', home: 'lake-house' };
  await platform.ask('asha', 'rooms/new', attic);
  await openTab(page, platform);
  await shown(page).getByRole('button', { name: 'Reorder Rooms' }).click();
  const rows = page.locator('ion-modal ion-item');
  await expect(rows).toHaveCount(6);
  const { _id: room } = (await platform.world()).rooms.at(-1)!;
  await platform.ask('asha', 'rooms/myroom/delete', { room });
  const save = page.locator('ion-modal').getByRole('button', { name: 'Save' });
  platform.expectLog(/404/);
  await save.click();
  await expect(toast(page, 'This room is no longer in the home.')).toBeVisible();
  await expect(rows).toHaveCount(5);
  await save.click();
  await expect(toast(page, 'List Reordered')).toBeVisible();
});

test('the order can be changed with the keyboard', async ({ page, platform }) => {
  await openTab(page, platform);
  await shown(page).getByRole('button', { name: 'Reorder Rooms' }).click();
  await page.getByRole('button', { name: 'Living Room, 1 / 5' }).focus();
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('button', { name: 'Living Room, 3 / 5' })).toBeFocused();
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  await platform.post('fault', { path: 'deviceevents/update_apl_position', lost: true });
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(toast(page, 'No answer came')).toBeVisible();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(toast(page, 'List Reordered')).toBeVisible();
  await expect(roomNames(page)).toHaveText([
    'Kitchen',
    'Bedroom',
    'Living Room',
    'Study',
    'Garden',
  ]);
  const [saved] = await platform.sent('cloud', 'update_apl_position');
  const { list } = saved?.body as { list: { apl_id: string }[] };
  expect(list.map(({ apl_id }) => apl_id)).toEqual([
    'kitchen',
    'bedroom',
    'living-room',
    'study',
    'garden',
  ]);
});

test('records without an id are skipped', async ({ page, platform }) => {
  const { devices, rooms } = await platform.world();
  await platform.signIn(page);
  const nameless = { _id: undefined, room_id: null, wd_id: '', name: 'Nobody' };
  const record = ({ _id: room_id, name: room_name }: (typeof rooms)[0]) => ({
    room_id,
    room_name,
    activeAppliances: 0,
    totalAppliances: 0,
    device_info: [null, {}],
  });
  const hall = record(rooms[1]!);
  // The broker disconnects clients that subscribe to devices of another home.
  const { wd_id } = devices.find(({ device_name }) => device_name === 'Water Heater')!;
  const plug = { _id: 'p', wd_id, device_name: 'Plug', device_info: null };
  const output = { _id: 'p-1', name: 'Kettle', switch_no: 1, switch_type: 'toggle', UDid: 'p' };
  await platform.post('fault', {
    path: 'rooms/home_rooms',
    body: [
      {
        rooms: [nameless, hall, null, nameless],
        other_devices: [null, nameless, { ...plug, switch_appliances: [output] }],
      },
    ],
  });
  const camera = { _id: 'yard', name: 'Yard' };
  await platform.post('fault', { path: 'camera', body: [nameless, camera, nameless] });
  await page.getByRole('tab', { name: 'Devices' }).click();
  await expect(shown(page).getByRole('group')).toHaveCount(3);
  for (const name of ['Living Room', 'Yard', 'Kettle'])
    await expect(tile(page, name)).toBeVisible();
});

test('without the cloud, a home that was never loaded is not shown as empty', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.post('power', { cloud: false, broker: false });
  await page.goto(`${platform.url}/app/rooms`);
  await expect(page.getByRole('button', { name: 'GO ONLINE' })).toBeVisible();
  await page.reload();
  await expect(page.getByText('The rooms could not be loaded')).toBeVisible();
  await findCloud(page, platform, 'GO ONLINE');
  await expect(roomNames(page)).toHaveCount(5);
});

test('a home without rooms explains how to add switches', async ({ page, platform }) => {
  await platform.signIn(page, 'noor');
  await page.getByRole('button', { name: 'New Home' }).click();
  await shown(page).getByRole('textbox', { name: 'Name' }).fill('Boat');
  await shown(page).getByRole('button', { name: 'Create Home' }).click();
  await page.getByRole('tab', { name: 'Devices' }).click();
  await expect(page.getByText('No Switches added yet!')).toBeVisible();
  await shown(page).getByRole('button', { name: 'Settings' }).click();
  await expect(page).toHaveURL(/app\/settings$/);
});

test('a room without devices says so, and offers to add one', async ({ page, platform }) => {
  const room = { home: 'lake-house', _id: 'lake-house', name: 'Attic', room_type: 'other' };
  await platform.ask('asha', 'rooms/new', room);
  await openTab(page, platform);
  await expect(tile(page, 'Attic').locator('.turning-arc')).toHaveCount(0);
  await expect(count(page, 'Attic')).toHaveText('0');
  await open(page, 'Attic');
  await expect(shown(page)).toContainText('No Switches in this Room');
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await expect(page.locator('page-device-catalog')).toBeVisible();
});

test('curtains, thermostats and sensors without a room have tiles', async ({ page, platform }) => {
  const names = ['Bedroom Curtain', 'Thermostat', 'Kitchen Sensors'];
  const { devices } = await platform.world();
  const moved = devices.filter(({ home, device_name }) => home && names.includes(device_name));
  expect(moved).toHaveLength(3);
  await moveTo(
    platform,
    null,
    moved.map(({ _id }) => _id),
  );
  await openTab(page, platform);
  await expect(tile(page, 'Bedroom Curtain').getByRole('button', { name: /^Stop/ })).toBeVisible();
  await tile(page, 'Kitchen Sensors').getByRole('button').click();
  await dialog(page).getByRole('radio', { name: 'Temperature' }).click();
  await answerDialog(page, 'Okay');
  const history = page.locator('page-sensor-stats');
  await expect(history).toContainText('Temperature Stats');
  await history.getByRole('button', { name: 'Close' }).click();
  await tile(page, 'Thermostat').getByRole('button').click();
  await expect(page).toHaveURL(/ThermostatPage/);
});
