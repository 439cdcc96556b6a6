/*
 * Walks through adding a remote, from naming the appliance over the choice of brand and the test
 * of its keys to saving, and through replacing the remote of an existing air conditioner. The
 * helpers startSetup, chooseBrand and pressAll build on each other in this order, because each
 * starts from the display that the one before leaves. Success is judged on the platform's side, by
 * the stored appliances, the state that a key press leaves in an appliance, and the recorded
 * requests. Several tests disturb the page in the middle of a step with a fault, a held answer or
 * a change made past the page.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  dialog,
  expect,
  holdAnswer,
  modal,
  shown,
  tabButton,
  test,
  tile,
  title,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';

/**
 * The bare id, by which the platform switches the device's connections. The home's entry for the
 * device has the same id with 'ud-' in front, and pairings refer to that one.
 */
const blaster = 'a4cf12000009';
/**
 * The label may be any part of the row's text. A click needs exactly one match, so the label has
 * to be unique on the shown page.
 */
const row = (page: Page, label: string) => shown(page).locator('ui-row', { hasText: label });

/**
 * Returns a list and not a single appliance, so that comparing it with a list of one also proves
 * that the appliance was not created twice.
 */
async function added(platform: Platform, name: string) {
  const { ir_appliances } = await platform.world();
  return ir_appliances.filter((one) => one.name === name);
}

/** Names a new appliance, selects its blaster and continues to the choice of the brand. */
async function startSetup(page: Page, kind: string, name: string) {
  await tabButton(page, 'Remotes').click();
  await button(page, 'Add Remote').click();
  await expect(title(page)).toHaveText('New Remote');
  await button(page, kind).click();
  await button(page, 'Next').click();
  await row(page, 'Room').click();
  await page.locator('ion-action-sheet').getByText('Living Room').click();
  await row(page, 'Device to Pair').click();
  await modal(page).getByText('Living Room Blaster').click();
  await shown(page).getByRole('textbox', { name: 'Appliance Name' }).fill(name);
  await button(page, 'Next').click();
  await expect(title(page)).toHaveText('Remote');
}

async function chooseBrand(page: Page, brand: string) {
  await row(page, 'Brand').click();
  // Types up to three letters in lower case, so the search has to ignore case and accept the
  // beginning of a name. The exact match then avoids a row that merely contains the brand.
  await modal(page).getByRole('textbox').fill(brand.slice(0, 3).toLowerCase());
  await modal(page).getByText(brand, { exact: true }).click();
}

/** Presses each key of the displayed codeset as soon as the previous one is answered. */
async function pressAll(page: Page, platform: Platform) {
  const keys = shown(page).locator('ui-remote-layout button');
  // Listing the keys with all() does not wait for them. Without this check the loop could run over
  // an empty list and press nothing.
  await expect(keys.first()).toBeVisible();
  for (const key of await keys.all()) {
    // Requests that have no status yet are left out, so the count rises when a press is answered
    // and not when it is sent.
    const sent = async () => (await platform.sent('cloud', 'ircustom')).filter((one) => one.status);
    // Counted before the click, or a quick answer would already be included. With 4 answered
    // requests, the loop goes on at exactly 5, which also shows that one press sends one request.
    const before = (await sent()).length;
    await key.click();
    await expect.poll(async () => (await sent()).length).toBe(before + 1);
    // The platform may have recorded the answer before the page has handled it. The key has to be
    // marked as tested, since saving is refused until the test keys have been pressed.
    await expect(key).toHaveAttribute('aria-pressed', 'true');
  }
}

const kinds: {
  kind: string;
  brand: string;
  /** The codeset of the actual appliance, and its position among the tested ones. */
  codeset: string;
  position: number;
  /** A key of the finished remote, and the appliance's state after it. */
  key: string;
  /**
   * Compared as a part of the appliance's state, so an entry lists just the fields that matter for
   * its key.
   */
  state: Record<string, unknown>;
}[] = [
  {
    kind: 'Projector',
    brand: 'Epson',
    codeset: 'codeset-epson-projector-2',
    position: 2,
    key: 'Brighter',
    state: { key: 'BRIGHTNESS UP' },
  },
  {
    kind: 'AV Receiver / Sound Bar',
    brand: 'Yamaha',
    codeset: 'codeset-yamaha-av-receiver-3',
    position: 3,
    key: 'Menu',
    state: { key: 'MENU' },
  },
  {
    kind: 'Disc Player',
    brand: 'Pioneer',
    codeset: 'codeset-pioneer-disc-player-1',
    position: 1,
    key: 'Open or Close',
    state: { key: 'OPEN/CLOSE' },
  },
  {
    kind: 'Media Streamer',
    brand: 'Roku',
    codeset: 'codeset-roku-media-streamer-2',
    position: 2,
    key: 'Fast Forward',
    state: { key: 'FWD' },
  },
  {
    kind: 'Fan',
    brand: 'Orient',
    codeset: 'codeset-orient-fan-3',
    position: 3,
    key: 'Faster',
    state: { speed: 2 },
  },
  {
    kind: 'Home Automation',
    brand: 'Anchor',
    codeset: 'codeset-anchor-home-automation-2',
    position: 2,
    key: 'LIGHT 4',
    state: { key: 'LIGHT 4' },
  },
  {
    kind: 'Air Conditioner',
    brand: 'LG',
    codeset: 'codeset-ac-limits',
    position: 1,
    key: 'Power Off',
    state: { power_set: 'OFF' },
  },
  {
    kind: 'Air Conditioner',
    brand: 'Daikin',
    codeset: 'codeset-ac',
    position: 1,
    key: 'Mode',
    state: { mode_set: 'HEAT' },
  },
  {
    kind: 'TV',
    brand: 'Samsung',
    codeset: 'codeset-tv',
    position: 1,
    key: 'Power',
    state: { on: true },
  },
];

// Two entries share the kind 'Air Conditioner', so the title needs the brand as well to stay
// unique.
for (const { kind, brand, codeset, position, key, state } of kinds) {
  test(`a remote for a new ${kind} of ${brand} is found by testing keys`, async ({
    page,
    platform,
  }) => {
    // Each key waits for its answer, and up to three codesets are pressed through, so the test
    // gets three times the usual time limit.
    test.slow();
    await platform.signIn(page);
    await startSetup(page, kind, 'New One');
    await chooseBrand(page, brand);
    // The loop has no limit of its own. It ends when the appliance reacts, or the test fails when
    // a step or its time runs out.
    for (let testedCount = 1; ; testedCount++) {
      // Codes of another model leave the appliance's state as it was. For position 3, the text is
      // unchanged after rounds 1 and 2 and differs after round 3, where testedCount is 3 as well.
      const before = JSON.stringify(await platform.applianceState(codeset));
      await pressAll(page, platform);
      if (JSON.stringify(await platform.applianceState(codeset)) !== before) {
        expect(testedCount).toBe(position);
        break;
      }
      await button(page, 'Next Remote').click();
    }
    await button(page, 'Okay, Save this Remote').click();
    await button(page, 'Save').click();
    await expect(tile(page, 'New One')).toBeVisible();
    expect(await added(platform, 'New One')).toMatchObject([
      { brand, remote_codeset: codeset, room_id: 'living-room', paired_ud: `ud-${blaster}` },
    ]);

    const openRemote = async () => {
      await tile(page, 'New One').getByRole('button').click();
      await expect(title(page)).toHaveText('New One');
      await button(page, key).click();
    };
    await openRemote();
    await expect.poll(() => platform.applianceState(codeset)).toMatchObject(state);
    const lanRequests = () => platform.sent('device', '/custom/ir');
    // The first press went over the cloud, so the blaster has received nothing directly. The
    // second press then has to be the single entry in this list.
    expect(await lanRequests()).toEqual([]);

    // The blaster loses the broker but stays reachable on the LAN.
    await platform.post('power', { devices: { [blaster]: { broker: false } } });
    // Leaves the remote and opens it anew, so the second press comes from a page opened after the
    // broker was lost.
    await shown(page).locator('ion-back-button').click();
    await openRemote();
    await expect.poll(lanRequests).toMatchObject([{ status: 200 }]);
  });
}

test('a key without an answer does not block other keys', async ({ page, platform }) => {
  await platform.signIn(page);
  await startSetup(page, 'Fan', 'New One');
  await chooseBrand(page, 'Orient');
  const keys = shown(page).locator('ui-remote-layout button');
  // Set after the brand has been chosen, so that it hits the first key press. That request reaches
  // the platform but is not answered.
  await platform.post('fault', { path: 'deviceevents/ircustom', hang: true });
  await keys.first().click();
  await expect.poll(() => platform.sent('cloud', 'ircustom')).toHaveLength(1);
  // Moves on while the first press is still waiting. The keys of the next codeset must be usable
  // and answered regardless.
  await button(page, 'Next Remote').click();
  await pressAll(page, platform);
});

test('a set-top box gets the selected provider', async ({ page, platform }) => {
  await platform.signIn(page);
  await startSetup(page, 'Set Top Box', 'Box');
  await row(page, 'Brand').click();
  const names = modal(page).locator('ui-row');
  // The providers arrive in portions of 20, and scrolling to the last row loads the next portion.
  await expect(names).toHaveCount(20);
  await names.last().scrollIntoViewIfNeeded();
  await expect(names).toHaveCount(40);
  // The answer to the first search arrives last.
  const older = page.waitForRequest(/searchProviders/);
  const release = await holdAnswer(page, /searchProviders/);
  // Passes over a text field that is disabled and takes the one that accepts input.
  const search = modal(page).getByRole('textbox', { disabled: false });
  await search.fill('metro');
  await older;
  await search.fill('coast');
  await expect(names).toHaveText(['Coast Digital', 'Coast Digital']);
  await release();
  await expect(names).toHaveCount(2);
  // Two providers have this name.
  await names.first().click();
  await pressAll(page, platform);
  await button(page, 'Okay, Save this Remote').click();
  await button(page, 'Save').click();
  await expect(tile(page, 'Box')).toBeVisible();
  // The name would fit both providers. The id shows that the selected row was stored and not just
  // its text.
  expect(await added(platform, 'Box')).toMatchObject([
    { brand: 'Coast Digital', stb_provider_id: 'provider-3' },
  ]);

  // The phone has stored the remote, and the blaster is on the LAN.
  platform.expectLog(/ERR_EMPTY_RESPONSE|WebSocket/);
  await platform.post('power', { cloud: false, broker: false });
  await tile(page, 'Box').getByRole('button').click();
  await page.getByRole('button', { name: 'Go to Offline Mode' }).click();
  // The tab returns to the remote that was open and not to the list. It is then closed and opened
  // again, which has to work from what the phone has stored.
  await tabButton(page, 'Remotes').click();
  await expect(title(page)).toHaveText('Box');
  await shown(page).locator('ion-back-button').click();
  await tile(page, 'Box').getByRole('button').click();
  await button(page, 'Record').click();
  await expect.poll(() => platform.sent('device', '/custom/ir')).toMatchObject([{ status: 200 }]);
});

test('the schedules of an air conditioner get its new codes, also one that is paused meanwhile', async ({
  page,
  platform,
}) => {
  // The temperature and the fan speed are chosen to exceed what the new codes offer: the 32 set
  // here is expected as 30 after the change.
  const schedule = {
    homeId: 'lake-house',
    UDid: `ud-${blaster}`,
    device: blaster,
    isActive: true,
    actionType: 'irAction',
    ir_appliance_id: 'ac',
    ir_state: true,
    power_set: 'ON',
    func: 'TEMP UP',
    temp_set: 32,
    fan_set: 'FAN_TURBO',
    mins: 0,
    days: [0, 1, 2, 3, 4, 5, 6],
    isRepeat: true,
  };
  const create = (hour: number, mode_set: string) =>
    platform.ask('asha', 'schedules/create', { ...schedule, hour, mode_set });
  // The new codes lack this mode.
  await create(20, 'DRY');
  // The id is kept because this schedule is paused, resumed and looked up among the runs later on.
  const { scheduleId } = (await create(22, 'HEAT')) as { scheduleId: string };
  await platform.signIn(page);
  await tabButton(page, 'Settings').click();
  await row(page, 'Remotes').click();
  await row(page, 'Living Room AC').click();
  await button(page, 'Change Remote').click();
  await button(page, 'Remove Daikin').click();
  await chooseBrand(page, 'LG');
  await pressAll(page, platform);
  await button(page, 'Okay, Save this Remote').click();
  // Keeps the page waiting for the schedules while one of them is paused. This places the pause
  // between the page's request and its update, which must not switch the schedule on again.
  const listed = await holdAnswer(page, /schedules\/get/);
  const asked = page.waitForRequest(/schedules\/get/);
  await button(page, 'Save').click();
  await asked;
  await platform.ask('ravi', 'schedules/triggerActive', { scheduleId, isActive: false });
  await listed();
  const newest = async () => (await platform.world()).schedules.at(-1);
  // The pause is kept and 32 has become 30. The hour was created as a number and is text after the
  // page's update, whereas the schedule that was left alone still has the number 20.
  await expect
    .poll(newest)
    .toMatchObject({ type: 3, mode_set: 'HEAT', temp_set: 30, isActive: false, hour: '22' });
  // The schedule at hour 20 needs a mode that the new codes lack, so it is reported by its time,
  // 8:00 PM, and remains unchanged as the last but one in the list.
  await answerDialog(page, 'Okay', 'could not be updated. Open and save them again: 8:00 PM');
  expect((await platform.world()).schedules.at(-2)).toMatchObject({ mode_set: 'DRY', hour: 20 });

  // The new codes lack its fan speed.
  platform.expectLog(/401/);
  await platform.ask('ravi', 'schedules/triggerActive', { scheduleId, isActive: true });
  // 24 × 3,600,000 ms is one day, which passes 22:00 once. As the schedule includes all seven
  // weekdays, exactly one run is expected whatever the day. It is found under the old id, so the
  // change kept the schedule's identity.
  await platform.post('clock', { advanceMs: 24 * 3_600_000 });
  const { runs } = await platform.world();
  expect(runs.filter(({ of }) => of === scheduleId)).toMatchObject([{ success: true }]);
});

test('a provider without remotes still has a guide', async ({ page, platform }) => {
  await platform.signIn(page);
  await startSetup(page, 'Set Top Box', 'Box');
  await chooseBrand(page, 'Deccan Cable');
  await expect(dialog(page)).toContainText('You can still use Entertainment Guide!');
  await answerDialog(page, 'Okay');
  await expect(title(page)).toHaveText('Remote');
  // Without a codeset there are no keys to test, and saving works at once. The appliance is stored
  // with its provider and with null as its codeset.
  await button(page, 'Save').click();
  await expect(tile(page, 'Box')).toBeVisible();
  expect(await added(platform, 'Box')).toMatchObject([
    { remote_codeset: null, stb_provider_id: 'provider-2' },
  ]);
});

test('an appliance is created once although its remote had to be loaded again', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await startSetup(page, 'Fan', 'Fan Above');
  await chooseBrand(page, 'Orient');
  await pressAll(page, platform);
  await button(page, 'Okay, Save this Remote').click();
  platform.expectLog(/500/);
  // Makes the first attempt to save fail while the remote's codes are loaded. The dialog leaves
  // the user on the form, where another remote can be selected.
  await platform.post('fault', { path: 'codesets', status: 500 });
  await button(page, 'Save').click();
  await answerDialog(page, 'Okay');
  // Meanwhile the user selects another remote.
  await button(page, 'Remove 1').click();
  await row(page, 'Remote').click();
  await button(page, 'Next Remote').click();
  await pressAll(page, platform);
  await button(page, 'Okay, Save this Remote').click();
  await button(page, 'Save').click();
  await expect(tile(page, 'Fan Above')).toBeVisible();
  // One entry with the second codeset shows two things: the repeated save did not create another
  // appliance, and the later choice replaced the earlier one.
  expect(await added(platform, 'Fan Above')).toMatchObject([
    { remote_codeset: 'codeset-orient-fan-2' },
  ]);
});

test('adding a remote asks for another blaster if the selected one is deleted', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await startSetup(page, 'Projector', 'Beamer');
  await chooseBrand(page, 'Epson');
  // The deletion must happen while the keys are being tested, so the test waits until that page is
  // displayed.
  await expect(button(page, 'Okay, Save this Remote')).toBeVisible();
  await platform.ask('asha', 'userdevices/userdevice/delete', { id: `ud-${blaster}` });
  // Waking the phone makes the page notice the deletion. It returns to the first form, where the
  // blaster has to be selected again but the name is still filled in.
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  await expect(title(page)).toHaveText('New Remote');
  await expect(row(page, 'Device to Pair')).toContainText('Select');
  await expect(shown(page).getByRole('textbox')).toHaveValue('Beamer');
});

test('a failed request can be repeated, and nothing can be saved before', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await startSetup(page, 'Fan', 'Fan Above');
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'appliances/test_codeset', status: 500 });
  await chooseBrand(page, 'Orient');
  await answerDialog(page, 'Okay');
  // While no codeset is loaded there is nothing to save, so the button is missing altogether.
  await expect(button(page, 'Okay, Save this Remote')).toHaveCount(0);
  await shown(page).getByText('Tap to try again').click();
  // After the retry the button exists, but no key has been pressed yet. The dialog is the second
  // barrier against saving an untested remote.
  await button(page, 'Okay, Save this Remote').click();
  await expect(dialog(page)).toContainText('Please Press all Test Buttons');
});
