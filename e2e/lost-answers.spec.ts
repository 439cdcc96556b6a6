/*
 * Checks that a request whose answer is lost still ends in the normal screen, with a single
 * request sent. A table describes how to make each kind of record, and one loop turns every entry
 * into a test. `fill` stops before the last tap so that the loop can arm the fault in between;
 * afterwards `expectCreated` looks at the screen and `platform.sent` counts what the cloud
 * received.
 */
import type { Page } from '@playwright/test';
import { button, choose, expect, shown, tabButton, test } from './app.ts';
import type { Platform } from './app.ts';

/**
 * Playwright matches the name as a part of the label, ignoring case, so the default also finds
 * longer labels that contain "name".
 */
const name = (page: Page, label = 'Name') => shown(page).getByRole('textbox', { name: label });
const selectOption = (page: Page, choice: string) =>
  page.locator('ion-action-sheet').getByRole('button', { name: choice }).click();

interface Creation {
  kind: string;
  user: string;
  /**
   * Used twice: as the path whose answer gets lost, and with `$` appended as the pattern that
   * counts the requests.
   */
  path: string;
  /** Fills in the form up to the last tap. */
  fill: (page: Page, platform: Platform) => Promise<void>;
  /**
   * The name of the button for the last tap, which `fill` must leave untouched.
   */
  send: string;
  /** Expects the new record on the screen. */
  expectCreated: (page: Page) => Promise<void>;
}

const creations: Creation[] = [
  {
    kind: 'room',
    user: 'asha',
    path: 'rooms/new',
    async fill(page, { url }) {
      await page.goto(`${url}/app/settings/DisplayRoomsPage`);
      await button(page, 'Create Room').click();
      await name(page, 'Room Name').fill('Attic');
      await choose(page, 'Room Type', 'Kitchen');
    },
    send: 'Create Room',
    // The count of one also fails on a duplicate room, which a mere check for presence could miss.
    expectCreated: (page) =>
      expect(shown(page).locator('ion-item').filter({ hasText: 'Attic' })).toHaveCount(1),
  },
  {
    kind: 'home',
    user: 'noor',
    path: 'homes/new',
    async fill(page) {
      await button(page, 'New Home').click();
      await name(page).fill('Maple House');
    },
    send: 'Create Home',
    // `toBeVisible` accepts only a single match, so a second button of this name would fail the
    // test as well.
    expectCreated: (page) => expect(button(page, 'Maple House')).toBeVisible(),
  },
  {
    kind: 'group of lights',
    user: 'leo',
    path: 'group_control/new',
    async fill(page) {
      await tabButton(page, 'Devices').click();
      await button(page, 'Group Control').click();
      await button(page, '+ Create a group').click();
      await name(page, 'Group Name').fill('Evening');
      await choose(page, 'Switch Type', 'Color Lighting');
      for (const light of ['Chandelier', 'Night Light'])
        await shown(page).getByRole('checkbox', { name: light }).click();
    },
    send: 'Save',
    expectCreated: (page) => expect(button(page, 'Evening')).toHaveCount(1),
  },
  {
    kind: 'complaint',
    user: 'asha',
    path: 'opsupport/new',
    async fill(page, { url }) {
      await page.goto(`${url}/app/settings/TicketsListPage`);
      await button(page, 'New Complaint').click();
      await shown(page)
        .getByRole('button', { name: /^Issue Type/ })
        .click();
      await selectOption(page, 'Other');
      await name(page, 'Issue Title').fill('The manual');
    },
    send: 'Submit',
    expectCreated: (page) =>
      expect(shown(page).locator('ion-item').filter({ hasText: 'The manual' })).toHaveCount(1),
  },
  {
    kind: 'survey answer',
    user: 'asha',
    path: 'surveyanswer/new',
    async fill(page, { url }) {
      await page.goto(`${url}/app/settings/SurveyFormListPage`);
      await shown(page).getByRole('button', { name: 'Your first month' }).click();
      await shown(page).getByRole('radio', { name: 'It is fine' }).click();
    },
    send: 'Submit',
    // There is no list to look at here, so a second submission would show only in the number of
    // requests.
    expectCreated: (page) => expect(page.getByText('Thank you for submitting')).toBeVisible(),
  },
];

for (const { kind, user, path, fill, send, expectCreated } of creations)
  test(`a ${kind} is created once although the answer is lost`, async ({ page, platform }) => {
    await platform.signIn(page, user);
    await fill(page, platform);
    // The fault is armed after the form is filled in, so that signing in and the lists the form
    // needs load undisturbed.
    platform.expectLog(/ERR_EMPTY_RESPONSE/);
    await platform.post('fault', { path, lost: true });
    await button(page, send).click();
    await expectCreated(page);
    // The record has to be found by other means than sending again: a blind repetition would make
    // this two.
    expect(await platform.sent('cloud', `${path}$`)).toHaveLength(1);
  });

test('a request to join is shown as sent although the answer is lost', async ({
  page,
  platform,
}) => {
  await platform.signIn(page, 'noor');
  await button(page, 'Join Home').click();
  const modal = page.locator('page-join-home-search');
  await modal.getByRole('textbox').fill('leo@debrom.example');
  await modal.getByRole('button', { name: 'Search' }).click();
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  await platform.post('fault', { path: 'homes/request_join', lost: true });
  // Without `exact` the name would also match "Request sent".
  await modal.getByRole('button', { name: 'Request', exact: true }).first().click();
  await expect(modal.getByRole('button', { name: 'Request sent' })).toBeDisabled();
  expect(await platform.sent('cloud', 'request_join')).toHaveLength(1);
});
