/*
 * Walks through the members of a home as its prime user, as an ordinary member and as the demo
 * user. `openMembers` needs a signed-in page and leads to the list of users, from which the tests
 * open one person and add, remove or approve. Faults and `platform.ask` change the cloud without
 * the page's knowledge, and waking the phone makes the page notice. The results are read from the
 * rows on the screen and from the requests and the world that the platform recorded.
 */
import { answerDialog, button, dialog, expect, shown, test, title, toast } from './app.ts';
import type { Page } from '@playwright/test';
import type { Platform } from './app.ts';

const rows = (page: Page) => shown(page).locator('ui-row');
/**
 * Matches a part of the row's text, ignoring case. A click needs exactly one match, so the text
 * must be unique on the page.
 */
const row = (page: Page, text: string) => rows(page).filter({ hasText: text });

/**
 * `goto` loads the application anew, so the session has to survive that. The check of the title
 * keeps the caller's next `row` from searching the page before.
 */
async function openMembers(page: Page, platform: Platform, home: string) {
  await page.goto(`${platform.url}/app/settings/RegisterHomePage`);
  await row(page, home).click();
  await row(page, 'Users').click();
  await expect(title(page)).toHaveText('Users');
}

/**
 * Both buttons are tapped twice in quick succession, so each use also tries whether a double tap
 * opens a second prompt or sends a second request. The dialog with the outcome is left to the
 * caller.
 */
async function addUser(page: Page, user: string) {
  await button(page, 'Add user').dblclick();
  const prompt = dialog(page, 'Add User to Home');
  await prompt.getByPlaceholder('User Email or Phone').fill(user);
  await prompt.getByRole('button', { name: 'Add', exact: true }).dblclick();
}

test('the prime user adds and removes members', async ({ page, platform }) => {
  await platform.signIn(page);
  await openMembers(page, platform, 'Lake House');
  // A list in `toHaveText` checks the number and order of the rows too, and each string must be
  // the whole text. Noor stands last because she is only pending.
  await expect(rows(page)).toHaveText(['Asha Menon', 'Ravi Kumar', 'Noor Haddad']);

  await addUser(page, '');
  await answerDialog(page, 'Okay', 'Invalid User email/phone');
  platform.expectLog(/404/);
  await addUser(page, 'nobody@debrom.example');
  await answerDialog(page, 'Okay', 'There is no user with this email or phone');
  await addUser(page, 'meera@debrom.example');
  await answerDialog(page, 'Okay', 'User Added in Home');
  await expect(rows(page)).toHaveText(['Asha Menon', 'Ravi Kumar', 'Meera Joshi', 'Noor Haddad']);
  // Three attempts, two requests: the empty input was refused without asking the cloud, and the
  // double taps for `nobody` and `meera` added none.
  expect(await platform.sent('cloud', 'add_user_to_home')).toHaveLength(2);

  await row(page, 'Ravi Kumar').click();
  // The page of one user has three rows: name, email and phone. Regular expressions are used
  // because they may match a part of each row.
  await expect(rows(page)).toHaveText([/Ravi/, /ravi@debrom/, /9000000003/]);
  await button(page, 'Delete User').dblclick();
  await expect(title(page)).toHaveText('Users');
  // The title was checked first: the page has already gone back to the list while this warning is
  // still open.
  await answerDialog(page, 'Okay', 'it still opens these locks: Back Door, Cellar Door');
  await expect(rows(page)).toHaveText(['Asha Menon', 'Meera Joshi', 'Noor Haddad']);
  const removed = await platform.sent('cloud', 'remove_user');
  // Comparing the whole list of bodies also proves that the double tap removed him with one
  // request.
  expect(removed.map(({ body }) => body)).toEqual([{ user: 'ravi', home: 'lake-house' }]);

  // Her own request is still pending.
  await addUser(page, 'noor@debrom.example');
  await answerDialog(page, 'Okay', 'User Added in Home');
  // Pending users are listed after the members, so the last row is her request. Approving it must
  // leave her in the list once, although she was just added.
  await rows(page).last().click();
  await button(page, 'Approve User').click();
  await expect(rows(page)).toHaveText(['Asha Menon', 'Meera Joshi', 'Noor Haddad']);
});

test('a refused removal is explained and can be repeated', async ({ page, platform }) => {
  await platform.signIn(page);
  await openMembers(page, platform, 'Lake House');
  await row(page, 'Ravi Kumar').click();
  platform.expectLog(/500/);
  // The text in `err` is what the dialog shows. The fault hits one request only, so the second tap
  // below succeeds without any reset.
  await platform.post('fault', { path: 'homes/remove_user', status: 500, body: { err: 'Busy' } });
  await button(page, 'Delete User').click();
  await answerDialog(page, 'Okay', 'Busy');
  await button(page, 'Delete User').click();
  await answerDialog(page, 'Okay', 'it still opens these locks');
  await expect(rows(page)).toHaveText(['Asha Menon', 'Noor Haddad']);
});

test('a removal whose answer was lost still names the locks to check', async ({
  page,
  platform,
}) => {
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  await platform.signIn(page);
  await openMembers(page, platform, 'Lake House');
  await row(page, 'Ravi Kumar').click();
  // The cloud removes him all the same. The page has to find that out itself and still give the
  // warning about the locks, which normally follows a successful answer.
  await platform.post('fault', { path: 'homes/remove_user', lost: true });
  await button(page, 'Delete User').click();
  await answerDialog(page, 'Okay', 'it still opens these locks: Back Door, Cellar Door');
  await expect(rows(page)).toHaveText(['Asha Menon', 'Noor Haddad']);
  // `count()` reads the number at once. `toHaveCount(0)` would wait until a wrongly shown toast
  // had disappeared, and pass.
  expect(await toast(page, 'This user is no longer in the home').count()).toBe(0);
});

for (const [buttonName, message, members] of [
  ['Approve User', 'Request Approved!', ['Asha Menon', 'Ravi Kumar', 'Noor Haddad']],
  ['Delete User', 'Request Deleted!', ['Asha Menon', 'Ravi Kumar']],
] as const) {
  test(`a request to join is answered with "${buttonName}"`, async ({ page, platform }) => {
    await platform.signIn(page);
    await openMembers(page, platform, 'Lake House');
    await expect(shown(page)).toContainText('Pending Users');
    await row(page, 'Noor Haddad').click();
    await expect(rows(page)).toHaveText([/Noor Haddad/, /9000000001/]);
    await button(page, buttonName).dblclick();
    await expect(page.locator('ion-toast', { hasText: message })).toBeVisible();
    await expect(title(page)).toHaveText('Users');
    await expect(shown(page)).not.toContainText('Pending Users');
    await expect(rows(page)).toHaveText([...members]);
    const { homes } = await platform.world();
    // The length of the expected list tells the two cases apart: three names mean that Noor was
    // approved and must be a member, two that she must not be.
    expect(homes.find(({ _id }) => _id === 'lake-house')?.other_users.includes('noor')).toBe(
      members.length === 3,
    );
  });
}

test('a user who was just let in can become the prime user', async ({ page, platform }) => {
  await platform.signIn(page);
  await openMembers(page, platform, 'Lake House');
  await row(page, 'Noor Haddad').click();
  await button(page, 'Approve User').click();
  await expect(title(page)).toHaveText('Users');
  // Nothing is loaded anew between the approval and the choice, so the candidates must already
  // include her.
  await button(page, 'back').click();
  await row(page, 'Change Prime User').click();
  await answerDialog(page, 'Yes');
  await dialog(page).getByRole('radio', { name: 'Noor Haddad' }).click();
  await answerDialog(page, 'Okay');
  await expect(toast(page, 'Success')).toBeVisible();
  const { homes } = await platform.world();
  expect(homes.find(({ _id }) => _id === 'lake-house')?.prim_user).toBe('noor');
});

test('an approval whose answer was lost is not attributed to another phone', async ({
  page,
  platform,
}) => {
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  await platform.signIn(page);
  await openMembers(page, platform, 'Lake House');
  await row(page, 'Noor Haddad').click();
  // `method` confines the fault to the request that sends the approval; reading the same path
  // still works.
  await platform.post('fault', { path: 'homes/my_home_join_requests', method: 'POST', lost: true });
  await button(page, 'Approve User').click();
  await expect(title(page)).toHaveText('Users');
  await expect(rows(page)).toHaveText(['Asha Menon', 'Ravi Kumar', 'Noor Haddad']);
  await expect(shown(page)).not.toContainText('Pending Users');
  // This check may wait for the toast to go, the next one may not: it would blame somebody else
  // for the user's own approval.
  await expect(toast(page, 'No answer came')).toHaveCount(0);
  expect(await toast(page, 'This request was answered or withdrawn').count()).toBe(0);
});

test('removed members and answered requests disappear', async ({ page, platform }) => {
  // The page learns of changes made elsewhere when the application is resumed.
  const wake = () => platform.post('phone', { resume: true });
  await platform.signIn(page);
  await openMembers(page, platform, 'Lake House');
  await row(page, 'Noor Haddad').click();
  const consent = { req_id: 'noor-asks', status: 'confirm' };
  // `ask` sends the request to the cloud as Asha but past the page, as if she had used another
  // phone.
  await platform.ask('asha', 'homes/my_home_join_requests', consent);
  await wake();
  await expect(toast(page, 'This request was answered or withdrawn')).toBeVisible();
  await expect(title(page)).toHaveText('Users');
  await expect(rows(page)).toHaveText(['Asha Menon', 'Ravi Kumar', 'Noor Haddad']);

  await row(page, 'Ravi Kumar').click();
  await expect(title(page)).toHaveText('Ravi Kumar');
  await platform.ask('asha', 'homes/remove_user', { user: 'ravi', home: 'lake-house' });
  await wake();
  await expect(toast(page, 'This user is no longer in the home')).toBeVisible();
  await expect(rows(page)).toHaveText(['Asha Menon', 'Noor Haddad']);
});

test('the pages of a home close when the user is removed from it', async ({ page, platform }) => {
  await platform.signIn(page, 'ravi');
  await openMembers(page, platform, 'Lake House');
  await row(page, 'Asha Menon').click();
  await expect(title(page)).toHaveText('Asha Menon');
  // Ravi is now two pages deep in a home that is no longer his, so both pages and the home's own
  // must close, down to the list of homes.
  await platform.ask('asha', 'homes/remove_user', { user: 'ravi', home: 'lake-house' });
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This home is no longer one of yours')).toBeVisible();
  await expect(title(page)).toHaveText('Homes');
  await expect(row(page, 'Lake House')).toHaveCount(0);
});

test('a member who is not the prime user can see everybody but change nobody', async ({
  page,
  platform,
}) => {
  await platform.signIn(page, 'ravi');
  await openMembers(page, platform, 'Lake House');
  // The prime user sees three rows here. Noor's request is missing, as an ordinary member is not
  // shown who is pending.
  await expect(rows(page)).toHaveText(['Asha Menon', 'Ravi Kumar']);
  await expect(button(page, 'Add user')).toHaveCount(0);
  await row(page, 'Ravi Kumar').click();
  await expect(title(page)).toHaveText('Ravi Kumar');
  await expect(button(page, 'Delete User')).toHaveCount(0);
  await shown(page).locator('ion-back-button').click();
  await row(page, 'Asha Menon').click();
  await expect(rows(page)).toHaveText([/Asha Menon/, /asha@debrom/, /9000000002/]);
  // The page of a member cannot be restored by a reload; the application returns to the start of
  // the settings.
  await page.reload();
  await expect(page).toHaveURL(/app\/settings$/);
});

test('the demo user cannot read contact data', async ({ page, platform }) => {
  await page.goto(`${platform.url}/login`);
  await page.getByRole('button', { name: /demo/i }).click();
  await page.waitForURL(/app/);
  await openMembers(page, platform, 'Show Home');
  await row(page, 'Demo Visitor').click();
  await expect(title(page)).toHaveText('Demo Visitor');
  // The list has one entry, so a further row with an email or phone number would fail the test.
  await expect(rows(page)).toHaveText([/Name.*Demo Visitor/]);
});
