/*
 * Covers the settings: profile, password, notifications, language and logout, including answers
 * that fail, come late or get lost. The tests act on the visible page, then compare it with the
 * cloud's records or with what the browser has stored. Faults and held requests are prepared
 * before the tap that needs them. Several tests reload the page, to prove that a change was really
 * kept.
 */
import type { Page, Route } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  expect,
  findCloud,
  holdAnswer,
  shown,
  tabButton,
  test,
  toast,
  dismissLoader,
} from './app.ts';

/**
 * The exact name keeps "Edit", for example, from matching a longer name that contains it.
 */
const tap = (page: Page, name: string) =>
  shown(page).getByRole('button', { name, exact: true }).click();

/** The encrypted values that are still stored, except empty ones and their keys. */
const findStoredSecrets = (page: Page) =>
  page.evaluate(async () => {
    const resultOf = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve) => (request.onsuccess = () => resolve(request.result)));
    const found: string[] = [];
    for (const name of ['wubo_protected', 'wubo_cache']) {
      // Opening a database that does not exist creates an empty one, and the transaction below
      // would then throw. Call this only once the application has created both.
      const database = await resultOf(indexedDB.open(name));
      const values = database.transaction('values').objectStore('values');
      for (const key of await resultOf(values.getAllKeys())) {
        // An IndexedDB transaction closes itself when no request is pending. Awaiting anything but
        // its own requests in this loop would end it, and the next `get` would throw.
        const value = await resultOf<{ byteLength?: number }>(values.get(key));
        const isKey = ['text wubo_cacheKey', 'text wubo_rowKey'].includes(String(key));
        // A value without a byte length counts as 0. At 30 bytes a value is still ignored, at 31
        // it is reported.
        if ((value.byteLength ?? 0) > 30 && !isKey) found.push(String(key));
      }
      // A connection left open would block the application from deleting the database at logout.
      database.close();
    }
    return found;
  });

test('a user changes their name', async ({ page, platform }) => {
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings`);
  await tap(page, 'Profile Settings');
  await tap(page, 'View Profile');
  await tap(page, 'Edit');
  const name = shown(page).getByRole('textbox', { name: 'Name' });
  // Without the spaces around it, only one character is left, which is too short for a name.
  await name.fill('  A ');
  await expect(shown(page).getByRole('button', { name: 'Update Profile' })).toBeDisabled();
  await name.fill('Asha Rao');
  await name.press('Enter');
  await expect(page.locator('page-display-profile')).toContainText('Asha Rao');
  expect((await platform.world()).users.find(({ _id }) => _id === 'asha')?.name).toBe('Asha Rao');

  // The late answer must not navigate back a second time.
  await tap(page, 'Edit');
  await name.fill('Asha Nair');
  const heldRoutes: Route[] = [];
  // Only the PUT is kept back, so that the test decides when it goes on. Other requests for the
  // same address pass.
  await page.route(/users\/me$/, (route) =>
    route.request().method() === 'PUT' ? void heldRoutes.push(route) : route.continue(),
  );
  await tap(page, 'Update Profile');
  await dismissLoader(page);
  // The user leaves the form while the save is still pending. This is the one step back that is
  // allowed.
  await tap(page, 'back');
  await expect(page).toHaveURL(/DisplayProfilePage$/);
  // The wait starts before the request is released, as the answer could otherwise arrive
  // unnoticed.
  const saved = page.waitForResponse((response) => response.request().method() === 'PUT');
  await heldRoutes[0]!.continue();
  await saved;
  // There is no event for a navigation that does not happen, so a short pause gives a wrong one
  // time to show itself.
  await page.waitForTimeout(300);
  await expect(page).toHaveURL(/DisplayProfilePage$/);
});

test('after a password change, the new password renews an expired token', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings/ChangePasswordPage`);
  const fill = (field: string, text: string) =>
    shown(page).getByRole('textbox', { name: field, exact: true }).fill(text);
  await fill('Present Password', 'sunflower');
  await fill('New Password', 'moonflower');
  await fill('Re-enter Password', 'moonflour');
  await tap(page, 'Update Password');
  await expect(page.locator('ion-alert')).toContainText('Passwords do not match');
  await answerDialog(page, 'Okay');
  await fill('Re-enter Password', 'moonflower');
  // The new passwords match now, and only the present one is wrong, so the refusal has to concern
  // that field.
  await fill('Present Password', 'sunflour');
  await tap(page, 'Update Password');
  await expect(page.locator('ion-alert')).toContainText('Wrong present password');
  await answerDialog(page, 'Okay');
  await fill('Present Password', 'sunflower');
  await tap(page, 'Update Password');
  await expect(page.locator('page-change-password')).toHaveCount(0);
  await expect(page.locator('page-display-profile')).toBeVisible();

  platform.expectLog(/401/);
  // The refused request after the reload forces a new sign-in without the user. It can succeed
  // only if the stored password was replaced as well.
  await platform.post('fault', { path: 'users/me', status: 401 });
  await page.reload();
  await expect(page.locator('page-display-profile')).toContainText('Asha Menon');
  // Signing in at the start also authenticated, so only the latest request tells which password is
  // in use.
  await expect
    .poll(async () => (await platform.sent('cloud', /authenticate$/)).at(-1))
    .toMatchObject({ body: { password: 'moonflower' }, status: 200 });
});

test('after a lost answer the application finds out whether the password was changed', async ({
  page,
  platform,
}) => {
  platform.expectLog(/Failed to load resource/);
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings/DisplayProfilePage`);
  const change = async (from: string, to: string) => {
    await tap(page, 'Change Password');
    const fields = { 'Present Password': from, 'New Password': to, 'Re-enter Password': to };
    for (const [name, text] of Object.entries(fields))
      await shown(page).getByRole('textbox', { name, exact: true }).fill(text);
    await tap(page, 'Update Password');
  };
  const stored = async () =>
    (await platform.world()).users.find(({ _id }) => _id === 'asha')!.password;
  // The cloud changes the password, but the answer is lost. Reporting a failure would be wrong,
  // because the old password no longer works.
  await platform.post('fault', { path: 'users/update_password', lost: true });
  await change('sunflower', 'moonflower');
  await expect(toast(page, 'Password Updated')).toBeVisible();
  await expect(page.locator('page-change-password')).toHaveCount(0);

  // The request itself did not arrive.
  await platform.post('fault', { path: 'users/update_password', status: 0, hang: true });
  // With its own clock, the page can be moved past its time limit at once, without a real wait of
  // 41 seconds.
  await page.clock.install();
  await change('moonflower', 'cornflower');
  await page.clock.fastForward(41_000);
  await expect(toast(page, 'Failed,Please try again later')).toBeVisible();
  // The cloud still has the password from the first change, so the reported failure is true.
  expect(await stored()).toBe('moonflower');

  await platform.post('fault', { path: 'users/update_password', lost: true });
  // The sign-in that could tell which password counts loses its answer too. The outcome stays open
  // until the network comes back.
  await platform.post('fault', { path: 'user/authenticate', lost: true });
  await change('moonflower', 'cornflower');
  await expect(toast(page, 'It is not known yet')).toBeVisible();
  // Leaving the Wi-Fi and joining it again makes the application ask once more, and now it gets an
  // answer.
  await platform.post('phone', { wifi: null });
  await platform.post('phone', { wifi: { ssid: 'Lake House' } });
  await expect(toast(page, 'Password Updated')).toBeVisible();
});

test('notification preferences can be saved only after they are loaded', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'users/get_notification_pref', status: 500 });
  await page.goto(`${platform.url}/app/settings/NotificationSettingsPage`);
  await answerDialog(page, 'Okay');
  const save = page.getByRole('button', { name: 'Save Preferences' });
  await expect(page.getByRole('switch', { name: 'Receive Notifications' })).toBeChecked();
  // The switches show default values after the failed request. Saving those would overwrite the
  // preferences that the cloud holds.
  await expect(save).toBeDisabled();

  await tap(page, 'This could not be loaded. Tap to try again.');
  await expect(page.getByRole('switch', { name: 'Security' })).toBeChecked();
  await page.getByRole('switch', { name: 'Security' }).click();
  await page.getByRole('switch', { name: 'Support' }).click();
  await page.getByRole('switch', { name: 'Sounds' }).click();
  // Another phone changes preferences that this one leaves unchanged.
  const notification_pref = ['SCHEDULE', 'SECURITY', 'DOOR_BELL'];
  await platform.ask('asha', 'users/set_notification_pref', { notification_pref });
  // Only the switches touched here may be written over the other phone's list. Security is taken
  // out and Support is added, while Door bell stays, although this page had not seen that change.
  await save.dblclick();
  await expect(page.locator('ion-toast')).toContainText('Settings saved');
  expect(await platform.sent('cloud', /set_notification_pref/)).toHaveLength(2);
  // This switch was not touched here, so it has to follow the other phone's list after saving.
  await expect(page.getByRole('switch', { name: 'Reminders' })).not.toBeChecked();

  await page.reload();
  await expect(page.getByRole('switch', { name: 'Support' })).toBeChecked();
  await expect(page.getByRole('switch', { name: 'Door bell' })).toBeChecked();
  await expect(page.getByRole('switch', { name: 'Security' })).not.toBeChecked();
  await expect(page.getByRole('switch', { name: 'Sounds' })).not.toBeChecked();

  await platform.post('fault', { path: 'users/stop_all_notifications', status: 500 });
  await page.getByRole('switch', { name: 'Receive Notifications' }).click();
  await answerDialog(page, 'Okay');
  // The cloud refused to stop the notifications, so the switch has to return to on.
  await expect(page.getByRole('switch', { name: 'Receive Notifications' })).toBeChecked();
});

test('only the last of several quick changes counts', async ({ page, platform }) => {
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings/NotificationSettingsPage`);
  const receive = page.getByRole('switch', { name: 'Receive Notifications' });
  await expect(receive).toBeChecked();
  const answer = await holdAnswer(page, /stop_all_notifications/);
  // Both taps happen while the request to stop is held. The switch has to follow each tap at once,
  // without waiting for the cloud.
  for (const checked of [false, true]) {
    await receive.click();
    await expect(receive).toBeChecked({ checked });
  }
  await answer();
  // The start may go out only after the stop is answered. If both were under way together, the
  // stop could take effect last and leave the notifications off.
  await expect.poll(() => platform.sent('cloud', /start_all_notifications/)).toHaveLength(1);
  await expect(receive).toBeChecked();
  const { users } = await platform.world();
  expect(users.find(({ _id }) => _id === 'asha')?.show_notifications).toBe(true);
});

// Each case maps a platform call to its body, to be sent just before logging out. The first case
// is empty and changes nothing.
for (const [cloud, prepare] of Object.entries({
  accepts: {},
  refuses: { fault: { path: 'users/logout', status: 500 } },
  'is unreachable': { power: { cloud: false } },
})) {
  test(`logging out deletes all stored data when the cloud ${cloud}`, async ({
    page,
    platform,
  }) => {
    platform.expectLog(/500|ERR_/);
    await platform.signIn(page);
    await page.goto(`${platform.url}/app/settings`);
    await expect(page.getByRole('heading', { name: 'Lake House' })).toBeVisible();
    // This proves that the search does find secrets. Without it, the empty list after logging out
    // could simply mean that the search is broken.
    expect(await findStoredSecrets(page)).toContain('text wubo_UserLoginObject');

    for (const [call, body] of Object.entries(prepare)) await platform.post(call, body);
    await tap(page, 'Logout');
    await answerDialog(page, 'Yes');
    await page.waitForURL(/\/login$/);
    // The deletion may still be running when the login page appears, so the list is polled until
    // it is empty.
    await expect.poll(() => findStoredSecrets(page)).toEqual([]);
    expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toMatch(/asha|lake/i);
  });
}

test('the chosen language is kept, and Arabic is shown from right to left', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings/LanguagesPage`);
  await choose(page, 'App Language', 'العربية (Arabic)');
  const expectArabic = async () => {
    await expect(page.locator('html')).toHaveAttribute('dir', 'rtl');
    await expect(page.locator('ion-select')).toContainText('العربية');
    const back = shown(page).locator('ion-back-button ion-icon');
    // This matrix turns the x axis around and leaves y alone, which mirrors the arrow.
    await expect(back, 'the arrow points to the right').toHaveCSS(
      'transform',
      'matrix(-1, 0, 0, 1, 0, 0)',
    );
    // The title may hold only Arabic letters and spaces, so a title left in another language
    // fails.
    await expect(page.locator('ion-title').last()).toHaveText(/^[\p{Script=Arabic} ]+$/u);
    await expect(button(page, 'رجوع')).toBeVisible();
  };
  await expectArabic();
  // The same checks run again after a reload, which only a stored choice can pass.
  await page.reload();
  await expectArabic();
});

test.describe('on a phone set to Telugu', () => {
  test.use({ locale: 'te-IN' });

  test('the application uses Telugu', async ({ page, platform }) => {
    await page.goto(platform.url);
    await expect(page.locator('html')).toHaveAttribute('lang', 'te');
    await expect(shown(page)).toBeVisible();
  });

  test('known messages from the cloud are translated', async ({ page, platform }) => {
    platform.expectLog(/401/);
    await page.goto(`${platform.url}/login`);
    const email = shown(page).locator('input[inputmode=email]');
    const password = shown(page).locator('input[type=password]');
    await email.fill('asha@debrom.example');
    await password.fill('moonflower');
    await password.press('Enter');
    const refusal = page.locator('ion-alert');
    await expect(refusal).toContainText('ఈమెయిల్, ఫోన్ లేదా పాస్‌వర్డ్ తప్పు');
    await refusal.getByRole('button').click();
    await password.fill('sunflower');
    await password.press('Enter');
    await page.waitForURL(/\/app\//);

    await page.goto(`${platform.url}/app/settings/FaqCategoriesPage`);
    await shown(page).getByText('సీన్లు').click();
    await expect(shown(page).locator('summary')).toHaveCount(3);
    const [asked] = await platform.sent('cloud', 'faq/get_range');
    // The category is tapped by its Telugu name, but the cloud has to be asked for "Scenes". A
    // translation may change the display, not the key.
    expect(asked!.path).toContain('group=Scenes');
  });
});

test('the settings are shown again when the cloud is back', async ({ page, platform }) => {
  platform.expectLog(/ERR_/);
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings`);
  const home = page.getByRole('heading', { name: 'Lake House' });
  await expect(home).toBeVisible();
  await platform.post('power', { cloud: false });
  // After its start, the application pings the cloud whenever the network changes.
  const readConnectivity = async () => {
    await platform.post('phone', { network: true });
    return page.evaluate(() => localStorage.wubo_internet);
  };
  await expect.poll(readConnectivity).toBe('offline');
  // Leaving the tab and coming back makes the settings load again, this time without the cloud.
  await tabButton(page, 'Scenes').click();
  await tabButton(page, 'Settings').click();
  await tap(page, 'RETRY');
  // A retry that fails must offer the button again, or the user would be stuck.
  await expect(shown(page).getByRole('button', { name: 'RETRY' })).toBeVisible();
  await expect(home).toBeHidden();
  await findCloud(page, platform, 'RETRY');
  await expect(home).toBeVisible();
});
