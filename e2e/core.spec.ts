import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  expect,
  holdAnswer,
  switchButton,
  shown,
  tabButton,
  test,
  tile,
  title,
} from './app.ts';
import type { SentEntry } from './app.ts';

const board = 'a4cf12000001';
const dimmer = 'a4cf12000002';

const expectState = async (page: Page, name: string, on: boolean) => {
  await expect(switchButton(page, name)).toHaveAttribute('aria-busy', 'false');
  await expect(switchButton(page, name)).toHaveAttribute('aria-pressed', String(on));
};

async function openRoom(page: Page) {
  await tabButton(page, 'Devices').click();
  await tile(page, 'Living Room').getByRole('button', { name: 'Living Room,' }).click();
  await expect(switchButton(page, 'Fan')).toBeVisible();
}

async function signOut(page: Page) {
  await tabButton(page, 'Settings').click();
  await shown(page).getByRole('button', { name: 'Logout' }).click();
  await answerDialog(page, 'Yes');
  await page.waitForURL(/login/);
}

/** Everything readable that the browser stores for the application. */
const readStoredTexts = (page: Page) =>
  page.evaluate(async () => {
    const texts = Object.entries(localStorage).flat();
    for (const { name } of await indexedDB.databases()) {
      const opening = indexedDB.open(name!);
      await new Promise((ready) => (opening.onsuccess = ready));
      for (const store of opening.result.objectStoreNames) {
        const keys = opening.result.transaction(store).objectStore(store).getAllKeys();
        await new Promise((ready) => (keys.onsuccess = ready));
        texts.push(...keys.result.map(String));
      }
      opening.result.close();
    }
    const read = async (folder: FileSystemDirectoryHandle) => {
      for await (const entry of folder.values()) {
        if (entry instanceof FileSystemFileHandle) texts.push(await (await entry.getFile()).text());
        else await read(entry);
      }
    };
    await read(await navigator.storage.getDirectory());
    return texts.join('\n');
  });

/** What the browser and the broker client log about connections that a test interrupts. */
const interruptedConnection = /ERR_|WebSocket|broker|Failed to load resource/;

test('switching without the cloud is uploaded later: completely, once, in order', async ({
  page,
  platform,
}) => {
  const listed = page.waitForResponse(/home_rooms/);
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  const [home] = (await (await listed).json()) as [{ rooms: { room_name: string }[] }];

  // The cache answers first, then the cloud, where the kitchen has been renamed.
  await expect.poll(() => readStoredTexts(page)).toContain('room_lake-house');
  home.rooms[1]!.room_name = 'Pantry';
  await platform.post('fault', { path: 'rooms/home_rooms', body: [home] });
  const answer = await holdAnswer(page, /home_rooms/);
  await page.reload();
  await expect(tile(page, 'Kitchen')).toBeVisible();
  await answer();
  await expect(tile(page, 'Pantry')).toBeVisible();

  await openRoom(page);
  await expect(tile(page, 'Fan').locator('.dashed-ring')).toHaveCount(0);
  await switchButton(page, 'Fan').click();
  await expectState(page, 'Fan', true);
  expect(await platform.sent('cloud', 'deviceevents/switch')).toHaveLength(1);
  await platform.post('report', { device: board, payload: { relays: [1, 0, 1] } });
  await expectState(page, 'Fan', false);
  const subscribed = async () =>
    (await platform.get<SentEntry[]>('log?since=0')).filter(({ did }) => did === 'subscribe');
  const topics = new Set((await subscribed()).map(({ topic }) => topic));

  platform.expectLog(interruptedConnection);
  await platform.post('power', { cloud: false, broker: false });
  await page.goto(`${platform.url}/app/rooms`);
  await expect(page.getByRole('button', { name: 'GO ONLINE' })).toBeVisible();
  await openRoom(page);
  await expect(shown(page).locator('ui-switch-tile')).toHaveCount(5);
  await expect(shown(page).getByRole('button', { name: 'Refresh' })).toHaveCount(0);
  for (const [name, on] of [
    ['Fan', true],
    ['TV', false],
    ['Wall Light', true],
  ] as const) {
    await switchButton(page, name).click();
    await expectState(page, name, on);
  }

  // The cloud is back only briefly; what is switched meanwhile waits for the next upload.
  const uploads = () => platform.sent('cloud', 'deviceevents/offline_sync');
  const findNetwork = () => platform.post('phone', { network: true });
  const release = await holdAnswer(page, /offline_sync/);
  await platform.post('power', { cloud: true });
  await findNetwork();
  await expect.poll(uploads).toHaveLength(1);
  await platform.post('power', { cloud: false });
  await switchButton(page, 'Fan').click();
  await expectState(page, 'Fan', false);
  await release();

  const before = (await subscribed()).length;
  await platform.post('power', { cloud: true, broker: true });
  await findNetwork();
  await expect.poll(uploads).toHaveLength(2);
  await findNetwork();
  await platform.post('report', { device: board, payload: { relays: [1, 1, 1] } });
  await expectState(page, 'Fan', true);
  const actions = (await uploads()).flatMap(
    ({ body }) => (body as { actions: { id: string; switch_state: number }[] }).actions,
  );
  expect(actions.map(({ id, switch_state }) => [id, switch_state])).toEqual([
    [`${board}-2`, 1],
    [`${board}-3`, 0],
    [`${dimmer}-1`, 1],
    [`${board}-2`, 0],
  ]);
  const newTopics = (await subscribed()).slice(before).map(({ topic }) => topic);
  expect(newTopics.toSorted()).toEqual([...topics].toSorted());
});

test('signing out leaves no data for the next user', async ({ page, platform }) => {
  platform.expectLog(interruptedConnection);
  await platform.signIn(page);
  await openRoom(page);
  await platform.post('power', { cloud: false, broker: false });
  await page.goto(`${platform.url}/app/rooms`);
  await openRoom(page);
  await switchButton(page, 'Fan').click();
  await expectState(page, 'Fan', true);
  const { homes, devices } = await platform.world();
  expect(await readStoredTexts(page)).toContain('lake-house');

  // The dashboard's request is answered after the sign-out.
  const uploads = () => platform.sent('cloud', 'deviceevents/offline_sync');
  await platform.post('fault', { path: 'deviceevents/offline_sync', status: 500, times: 9 });
  const answer = await holdAnswer(page, /mydevices/);
  await platform.post('power', { cloud: true, broker: true });
  await page.goto(`${platform.url}/app/home`);
  await signOut(page);
  await answer();
  await platform.post('phone', { network: true });
  await page.waitForTimeout(200);
  const stored = await readStoredTexts(page);
  const secrets = [...homes, ...devices].flatMap((one) =>
    'mqttPassword' in one
      ? one.mqttPassword
      : [one.wd_id, one.address, one.apiSecret, one.encryptKey],
  );
  for (const secret of ['lake-house', 'asha', 'sunflower', 'DASHBOARD', ...secrets])
    if (secret) expect(stored).not.toContain(secret);

  const refusedCount = (await uploads()).length;
  await platform.signIn(page, 'ravi');
  await platform.post('phone', { network: true });
  await expect(tabButton(page, 'Home')).toBeVisible();
  await page.waitForLoadState('networkidle');
  expect(await uploads()).toHaveLength(refusedCount);

  // Her offline actions are uploaded after her next sign-in.
  await signOut(page);
  await platform.signIn(page);
  await expect.poll(async () => (await uploads()).length).toBeGreaterThan(refusedCount);
  expect((await uploads()).at(-1)?.body).toMatchObject({ actions: [{ device: board }] });
});

test('invalid messages and answers are ignored', async ({ page, platform }) => {
  platform.expectLog(/invalid message|no list|flatMap/);
  const garbage = [
    ...['', 'a', 'null', '[1]', '{"relays":[1,0', 'x'.repeat(1_000_000)],
    ...[{ relays: '111' }, { switch: 7 }, { switch: { dimmers: ['high'] } }, { ev: 'x' }],
    ...[{ power: { power: 'lots' } }, { curt: { pos: {} } }, { color: 'red' }, { health: 'fine' }],
    ...[{ sns: { temphumid: '20,40', lux: [{ v: 'bright' }], mot: [null] } }, { sns: [1] }],
  ];
  /** The screen's content without the energy, which grows. */
  const content = async () =>
    (await shown(page).locator('ion-content').ariaSnapshot()).replaceAll(
      /.*( units|img: 0).*/g,
      '',
    );
  const report = (payload: unknown) => platform.post('report', { device: board, payload });
  const expectNoEffect = async () => {
    const before = await content();
    for (const payload of garbage) await report(payload);
    // The next valid message still works.
    await report({ relays: [1, 1, 1] });
    await expect.poll(content).not.toBe(before);
    await report({ relays: [1, 0, 1] });
    await expect.poll(content).toBe(before);
    return before;
  };

  await platform.signIn(page);
  await expect(page.locator('home-counters b')).toHaveText(['2', '4', '7']);
  await expect(page.getByText('Reel One')).toBeVisible();
  const dashboard = await expectNoEffect();
  await platform.post('fault', { path: 'userdevices/mydevices', body: [] });
  await page.reload();
  await expect.poll(content).toBe(dashboard);

  await tabButton(page, 'Devices').click();
  await expect(tile(page, 'Living Room').locator('.ring b')).toHaveText('3');
  const rooms = await expectNoEffect();
  for (const body of [{}, '{"rooms":[']) {
    await platform.post('fault', { path: 'rooms/home_rooms', body });
    await page.reload();
    await expect.poll(content).toBe(rooms);
  }

  await openRoom(page);
  await expect(tile(page, 'Fan').locator('.dashed-ring')).toHaveCount(0);
  await expect(tile(page, 'Floor Lamp').getByRole('slider')).toBeVisible();
  // The sensors are drawn last.
  await expect(shown(page).locator('room-sensors')).toContainText('Dust');
  await expect(shown(page).locator('ui-line-chart')).toBeVisible();
  await expectNoEffect();
});

test('focus moves to the title of a new page, and back to the button that opened it', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await tabButton(page, 'Settings').click();
  await button(page, 'Rooms').press('Enter');
  await expect(title(page)).toHaveText('Rooms');
  await expect(title(page)).toBeFocused();
  await button(page, 'back').press('Enter');
  await expect(button(page, 'Rooms')).toBeFocused();
});
