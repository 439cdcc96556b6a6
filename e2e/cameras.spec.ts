import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  dialog,
  expect,
  modal,
  shown,
  tabButton,
  tapInModal,
  test,
  title,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';
import { openDevices } from './device-setup.ts';

const row = (page: Page, name: string) => shown(page).locator('ui-row', { hasText: name });

async function openCamera(page: Page, platform: Platform) {
  await openDevices(page, platform);
  await shown(page).getByRole('button', { name: 'Garden', exact: true }).click();
  await shown(page).locator('ui-row').filter({ hasText: /^Gate/ }).click();
  await expect(title(page)).toHaveText('Gate');
}

const findCamera = async (platform: Platform) =>
  (await platform.world()).cameras.find(({ _id }) => _id === 'gate-camera');

test('a camera’s form edits a copy until it is saved', async ({ page, platform }) => {
  await openCamera(page, platform);
  await button(page, 'Edit').click();
  const online = modal(page).getByRole('checkbox', { name: 'Use Online' });
  await online.click();
  await modal(page).getByRole('button', { name: 'Close' }).click();
  await button(page, 'Edit').click();
  await expect(online).toBeChecked();

  await expect(modal(page).getByLabel('Password')).toHaveAttribute('type', 'password');
  await modal(page).getByRole('textbox', { name: 'Name', exact: true }).fill('Front Gate');
  await choose(page, 'Room', 'None');
  await modal(page).getByRole('textbox', { name: 'IP Address 4' }).fill('300');
  await modal(page).getByRole('textbox', { name: 'Port', exact: true }).fill('');
  await modal(page).getByRole('button', { name: 'Save' }).click();
  await expect(dialog(page)).toContainText('Please enter a valid Port');
  await answerDialog(page, 'Okay');
  await modal(page).getByRole('textbox', { name: 'Port', exact: true }).fill('8554');
  const onlinePort = modal(page).getByRole('textbox', { name: 'Port (Online)', exact: true });
  await onlinePort.fill('');
  await modal(page).getByRole('button', { name: 'Save' }).click();
  await expect(title(page)).toHaveText('Front Gate');
  expect(await findCamera(platform)).toMatchObject({
    name: 'Front Gate',
    room_id: null,
    url: '192.168.1.255',
    udp_offline_port: 8554,
    udp_auth_password: 'open@gate',
    udp_online_port: null,
    use_online: true,
  });
  const [edit] = await platform.sent('cloud', '^camera/edit');
  expect(Object.keys(edit!.body as object).sort()).toEqual(
    ['camera_id', 'name', 'room_id', 'udp_offline_port', 'udp_online_port', 'url'].sort(),
  );

  await row(page, 'Delete Camera').click();
  await answerDialog(page, 'Delete');
  await expect(title(page)).not.toHaveText('Front Gate');
  expect(await findCamera(platform)).toBeUndefined();
});

test('a camera’s access list needs the home’s users and always contains the owner', async ({
  page,
  platform,
}) => {
  await openCamera(page, platform);
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'homes/myhomes', status: 500, times: 1 });
  await row(page, 'Manage Access').click();
  const save = modal(page).getByRole('button', { name: 'Save' });
  await answerDialog(page, 'Okay');
  await expect(save).toBeDisabled();
  await modal(page).getByText('This could not be loaded').click();
  await expect(modal(page).getByRole('checkbox', { name: 'Asha' })).toBeDisabled();
  await expect(modal(page).getByRole('checkbox', { name: 'Asha' })).toBeChecked();
  await modal(page).getByRole('checkbox', { name: 'Ravi' }).click();
  await save.click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  expect((await findCamera(platform))?.accessable_users).toEqual(['asha', 'ravi']);

  // Changes by another phone are shown, and kept if this one changes nothing.
  const share = (users: string[]) =>
    platform.ask('asha', 'camera/toggle_access', {
      camera_id: 'gate-camera',
      home_id: 'lake-house',
      users,
    });
  await share(['asha']);
  await row(page, 'Manage Access').click();
  await expect(modal(page).getByRole('checkbox', { name: 'Asha' })).toBeChecked();
  await expect(modal(page).getByRole('checkbox', { name: 'Ravi' })).not.toBeChecked();
  await share(['asha', 'ravi']);
  await save.click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  expect((await findCamera(platform))?.accessable_users).toEqual(['asha', 'ravi']);
});

test('a camera’s page closes when another phone has deleted the camera', async ({
  page,
  platform,
}) => {
  await openCamera(page, platform);
  const camera = { camera_id: 'gate-camera', home_id: 'lake-house' };
  await platform.ask('asha', 'camera/delete', camera);
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This camera is no longer in the home.')).toBeVisible();
  await expect(title(page)).toHaveText('Devices');
});

test('a camera’s page closes when the user changes to another home', async ({ page, platform }) => {
  const users = ['asha', 'ravi'];
  const share = { camera_id: 'gate-camera', home_id: 'lake-house', users };
  await platform.ask('asha', 'camera/toggle_access', share);
  await platform.signIn(page, 'ravi');
  const enter = async (from: string, to: string) => {
    await tabButton(page, 'Home').click();
    await button(page, `${from} Choose Home`).click();
    await dialog(page).getByText(to, { exact: true }).click();
    await answerDialog(page, 'Enter Home');
    await expect(button(page, `${to} Choose Home`)).toBeVisible();
  };
  await enter('Hill Cottage', 'Lake House');
  await tabButton(page, 'Settings').click();
  await row(page, 'Devices').click();
  await button(page, 'Garden').click();
  await shown(page).locator('ui-row').filter({ hasText: /^Gate/ }).click();
  await expect(title(page)).toHaveText('Gate');

  await enter('Lake House', 'Hill Cottage');
  await tabButton(page, 'Settings').click();
  await expect(title(page)).toHaveText('Devices');
  await expect(row(page, 'Cottage Board')).toBeVisible();
  await expect(button(page, 'Garden')).toHaveCount(0);
});

test('a new camera is tested, added and listed', async ({ page, platform }) => {
  await openDevices(page, platform);
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await modal(page).getByRole('textbox', { disabled: false }).fill('cctv');
  await tapInModal(page, 'CCTV Camera');
  await tapInModal(page, 'Next');
  await choose(page, 'Brand', 'HIKVISION');
  await choose(page, 'Model', 'EXIR FIXED DOME Network Camera');
  for (const [at, octet] of ['192', '168', '1', '64'].entries())
    await modal(page)
      .getByRole('textbox', { name: `IP Address ${at + 1}` })
      .fill(octet);
  await modal(page).getByRole('textbox', { name: 'Port', exact: true }).fill('554');
  await modal(page).getByRole('textbox', { name: 'Username' }).fill('eve');
  await modal(page).getByLabel('Password').fill('a:b@c/d');
  const testButton = modal(page).getByRole('button', { name: 'Test Connection' });
  await testButton.first().click();
  await expect(dialog(page)).toContainText('Connection Successful');
  await answerDialog(page, 'Okay');
  await expect(page.locator('ion-alert')).toHaveCount(0);

  await choose(page, 'Paired Device', 'Living Room Board in Living Room');
  await modal(page).getByRole('textbox', { name: 'Port (Online)', exact: true }).fill('5541');
  await testButton.last().click();
  await expect(dialog(page)).toContainText('Connection Failed');
  await answerDialog(page, 'Okay');
  const played = (await platform.sent('phone', 'video')).map(({ address }) => address);
  expect(played).toEqual(['rtsp://eve:a%3Ab%40c%2Fd@192.168.1.64:554']);

  await modal(page).getByRole('button', { name: 'Next' }).click();
  await modal(page).getByRole('textbox', { name: 'Name', exact: true }).fill('Yard');
  await choose(page, 'Camera Access', 'Selected Users');
  await expect(modal(page).getByRole('checkbox', { name: 'Asha' })).toBeDisabled();
  // The camera is created, but the answer is lost.
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  await platform.post('fault', { path: 'camera/new', lost: true });
  await modal(page).getByRole('button', { name: 'Create Camera' }).click();
  await expect(dialog(page)).toContainText('Your camera is added');
  await answerDialog(page, 'Okay');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  expect(await platform.sent('cloud', 'camera/new')).toHaveLength(1);
  const { cameras } = await platform.world();
  expect(cameras.at(-1)).toMatchObject({
    name: 'Yard',
    room_id: null,
    accessable_users: ['asha'],
    connectivity_type: 3,
    udp_online_port: 5541,
    udp_auth_password: 'a:b@c/d',
  });
  await expect(row(page, 'Yard')).toBeVisible();

  // The room of a new camera opens.
  const desk = {
    home_id: 'lake-house',
    name: 'Desk',
    room_id: 'study',
    accessable_users: ['asha'],
  };
  await platform.ask('asha', 'camera/new', desk);
  await platform.post('phone', { resume: true });
  await expect(row(page, 'Desk')).toBeVisible();
});

for (const kind of ['android', 'ios'])
  test(`a camera’s alerts are listed with their pictures (${kind})`, async ({ page, platform }) => {
    const requests: string[] = [];
    page.on('websocket', (socket) =>
      socket.on('framesent', ({ payload }) => requests.push(String(payload))),
    );
    await platform.post('phone', { platform: kind });
    // Cameras without a room are on the tab itself.
    const camera = (await platform.world()).devices.find(
      ({ device_type: type }) => type === 'SMART_CAM',
    );
    await platform.ask('asha', 'userdevices/userdevice', { id: camera!._id, room_id: null });
    await platform.signIn(page);
    await tabButton(page, 'Devices').click();
    await shown(page).getByRole('button', { name: 'Notifications Garden Camera' }).click();
    const alerts = shown(page).getByRole('listitem');
    await expect(alerts).toContainText(['Somebody rings', 'Something moved']);
    await expect(alerts).toHaveCount(2);
    await expect(alerts.locator('img')).toHaveCount(1);
    await alerts.getByRole('button', { name: 'Picture Somebody rings' }).click();
    await expect(modal(page).getByRole('img', { name: 'Somebody rings' })).toBeVisible();

    await platform.ask('asha', 'userdevices/userdevice/delete', { id: camera!._id });
    await platform.post('phone', { resume: true });
    await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
    await expect(title(page)).toHaveText('Devices');
    // A second request would fail with a technical message.
    expect(requests.filter((text) => text.includes('camera-alerts'))).toHaveLength(1);
  });

test('an iPhone shows who rings only while a user is signed in', async ({ page, platform }) => {
  await platform.post('phone', { platform: 'ios' });
  await page.goto(`${platform.url}/login`);
  await expect(button(page, 'Login')).toBeVisible();
  await platform.post('phone', { push: { devId: 'bell' } });
  await platform.signIn(page);
  const vendorSignIns = () => platform.sent('cloud', 'tp2/go');
  await expect.poll(vendorSignIns).toHaveLength(1);
  await expect
    .poll(async () => {
      await platform.post('phone', { push: { devId: 'gate' } });
      return (await platform.sent('phone', 'live-view')).map(({ devId }) => devId)[0];
    })
    .toBe('gate');
  expect(await vendorSignIns()).toHaveLength(1);
});
