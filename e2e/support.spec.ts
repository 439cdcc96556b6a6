/*
 * Checks the notification list, the programme reminders and the support tickets with their chat,
 * comparing what the user sees with what the simulated cloud received and stored. `openList` and
 * `openTickets` sign in and lead to the two main screens; `platform.ask` sends a request as a
 * given user past the page, which is how changes made elsewhere come about. `platform.post` moves
 * the clock and sets faults. The list of sent requests is a snapshot, so a visible result is
 * awaited before it is read. The tests rely on fixed records of the simulated world, such as
 * `porch-at-dusk` and `set-top-box`, and on the order of its tickets.
 */
import type { Page } from '@playwright/test';
import { channels, listChannelNumbers, providers } from '../simulator/tables/channels.ts';
import { listAirings } from '../simulator/tables/programmes.ts';
import {
  answerDialog,
  button,
  dialog,
  expect,
  holdAnswer,
  shown,
  tabButton,
  test,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';

/**
 * Matches any card that contains the text. A click or text check needs a single match, so the text
 * has to be peculiar to one card.
 */
const notice = (page: Page, text: string) =>
  page.locator('notifications-card').filter({ hasText: text });
const bubbles = (page: Page) => page.locator('support-chat-bubble');
/**
 * The name must match exactly, so `bell(page)` finds the bell only when no count follows its name,
 * while `bell(page, ', 4')` asks for exactly four.
 */
const bell = (page: Page, count = '') =>
  page.getByRole('button', { name: `Notifications${count}`, exact: true });

async function openList(page: Page, platform: Platform) {
  await platform.signIn(page);
  await bell(page, ', 4').click();
  await expect(notice(page, 'Join request')).toBeVisible();
}

/** Creates a reminder for the next programme and moves the clock to its notification. */
async function remindOfNext(platform: Platform) {
  const soon = Date.now() + 3_600_000;
  // The list may hold a programme that is already running at `soon`, so the first one that starts
  // later is taken.
  const next = listAirings(channels[0]!, soon).find((one) => one.starttime > soon)!;
  const { _id: upid, programid, starttime } = next;
  const reminder = { upid, programid, starttime, programname: 'Tonight' };
  const more = { ir_appliance_id: 'set-top-box', action: 'add' };
  await platform.ask('asha', 'epg/reminder', { ...reminder, ...more });
  // Stops the clock four minutes before the start. For a programme that begins in 90 minutes, it
  // moves by 86.
  await platform.post('clock', { advanceMs: starttime - Date.now() - 4 * 60_000 });
  return programid;
}

async function openTickets(page: Page, platform: Platform) {
  await platform.signIn(page);
  await tabButton(page, 'Settings').click();
  await shown(page).getByRole('button', { name: 'Support', exact: true }).click();
  await button(page, 'Raise a Complaint').click();
  await expect(shown(page)).toContainText('All Tickets');
}

/**
 * Returns when Send has been answered in the dialog, not when the message is stored; callers wait
 * for the bubbles or the error.
 */
const sendMessage = async (page: Page, message: string) => {
  await button(page, 'Send New Message').click();
  await dialog(page).getByRole('textbox', { name: 'Enter your message' }).fill(message);
  await answerDialog(page, 'Send');
};

test('notifications are answered in their list', async ({ page, platform }) => {
  await openList(page, platform);
  // A double click must not answer twice. The comparison of the request bodies below allows a
  // single one.
  await notice(page, 'Join request').getByRole('button', { name: 'Accept' }).dblclick();
  await expect(notice(page, 'Join request').getByRole('button', { name: 'Accept' })).toHaveCount(0);
  await notice(page, 'Porch Light').getByRole('button', { name: 'Cancel' }).click();
  await expect(toast(page, 'The run at 6:30 PM is left out.')).toBeVisible();
  await expect(notice(page, 'Porch Light').getByRole('button', { name: 'Cancel' })).toHaveCount(0);
  await notice(page, 'City Quiz').getByRole('button', { name: 'Watch Now' }).click();
  await expect(toast(page, 'Playing City Quiz')).toBeVisible();
  await expect(notice(page, 'City Quiz').getByRole('button', { name: 'Watch Now' })).toHaveCount(0);

  const { homes, schedules } = await platform.world();
  expect(homes.find(({ _id }) => _id === 'lake-house')!.other_users).toContain('noor');
  expect(schedules.find(({ _id }) => _id === 'porch-at-dusk')!.is_cancelled).toBe(true);
  // Keeps the bodies of POST requests alone; a request with another method on the same path gives
  // an empty array and disappears.
  const bodies = async (path: string) =>
    (await platform.sent('cloud', path)).flatMap(({ method, body }) =>
      method === 'POST' ? [body] : [],
    );
  expect(await bodies('my_home_join_requests')).toEqual([
    { status: 'confirm', req_id: 'noor-asks', notification_id: 'notice-1' },
  ]);
  expect(await bodies('epg/watch_now')).toMatchObject([
    { channelid: 107, device: 'a4cf12000009', notification_id: 'notice-31' },
  ]);
  // The request alone does not prove that the box was tuned, so its simulated state is read as
  // well.
  expect(await platform.applianceState('codeset-set-top-box')).toMatchObject({ channel: 107 });

  await notice(page, 'Kitchen Door').getByRole('button').click();
  // The pattern has the form of a JavaScript date string followed by a 12-hour time; a missing or
  // invalid date would not match.
  await expect(dialog(page)).toContainText(/was opened on \w{3} \w{3} \d\d \d{4}, \d+:\d\d [AP]M/);
  await answerDialog(page, 'Okay');
  await notice(page, 'You have an answer').getByRole('button').click();
  await expect(bubbles(page)).toContainText(['Which phone do you use?']);
  await button(page, 'Close').click();

  await notice(page, 'Reminders').getByRole('button', { name: 'Feedback' }).click();
  // Feedback cannot be sent before a star is chosen. The message may stay empty, as the stored
  // rating shows.
  await expect(button(page, 'Submit')).toHaveCount(0);
  await button(page, '4 of 5 stars').click();
  await button(page, 'Submit').click();
  await expect(page.locator('page-ticket-feedback')).toHaveCount(0);
  expect((await platform.world()).tickets[1]).toMatchObject({
    ratings: { rating: 4, message: '' },
  });
  await button(page, 'Close').click();
  // After the list was opened the bell has no count any more.
  await expect(bell(page)).toBeVisible();
});

test.describe('in another time zone', () => {
  // Moves the browser to a zone fourteen hours ahead of UTC, far from the clocks of the home. A
  // time formatted in the zone of the browser would not read 6:30 PM.
  test.use({ timezoneId: 'Pacific/Kiritimati' });

  // The same cancellation is worded in two ways: a user with a home of their own is told the time,
  // and one who was also added to somebody else's home gets a text without it.
  for (const [homes, run] of [
    ['their own home', 'The run at 6:30 PM is left out.'],
    ["somebody else's home", 'The next run is left out.'],
  ] as const)
    test(`a cancelled run is named by the clocks at home: a user of ${homes}`, async ({
      page,
      platform,
    }) => {
      const invitation = { home: 'hill-cottage', user: 'asha@debrom.example' };
      // Must happen before the app is opened, so that the additional home is known when the run is
      // cancelled.
      if (homes !== 'their own home')
        await platform.ask('ravi', 'homes/add_user_to_home', invitation);
      await openList(page, platform);
      await notice(page, 'Porch Light').getByRole('button', { name: 'Cancel' }).click();
      await expect(toast(page, run)).toBeVisible();
    });
});

test('requests and reminders can be declined', async ({ page, platform }) => {
  await openList(page, platform);
  // The list is already open, so the reminder has to appear in it without a reload by the user.
  await remindOfNext(platform);
  // Each entry holds the text of the notification, the button to press, the path of the request
  // and the part of its body that matters.
  const answers = [
    ['Join request', 'Reject', 'my_home_join_requests', { status: 'deleted', req_id: 'noor-asks' }],
    ['turns on at 18:30', 'Continue', 'dismiss_schedule', { is_cancelled: false }],
    ['Tonight', 'Cancel', 'epg/reminder', { action: 'remove' }],
  ] as const;
  for (const [text, name, path, body] of answers) {
    const answer = notice(page, text).getByRole('button', { name });
    await answer.click();
    // `answer` is the button inside the card, so a count of 0 could also mean that the whole card
    // vanished. The next line rules that out.
    await expect(answer).toHaveCount(0);
    await expect(notice(page, text)).toBeVisible();
    // Takes the latest request, because the same path may have been used before: the reminder was
    // also added through `epg/reminder`.
    expect((await platform.sent('cloud', path)).at(-1)).toMatchObject({ status: 200, body });
  }
  await expect(page.getByText('Reminder removed')).toBeVisible();
});

test('a reminder without a channel number says so and sends nothing', async ({
  page,
  platform,
}) => {
  // Lets the real answer through and removes just the codes of the reminders. Notifications
  // without a reminder are left as they are. The route must be in place before the list is opened.
  await page.route(/get_all/, async (route) => {
    const response = await route.fetch();
    const list = (await response.json()) as { data: { reminder?: { codes?: string } } }[];
    for (const { data } of list) delete data.reminder?.codes;
    await route.fulfill({ response, json: list });
  });
  await openList(page, platform);
  await notice(page, 'City Quiz').getByRole('button', { name: 'Watch Now' }).click();
  await expect(dialog(page)).toContainText('Channel number not available for News Seven');
  expect(await platform.sent('cloud', 'watch_now')).toEqual([]);
});

for (const change of ['was replaced', 'has got another remote'] as const)
  test(`a reminder tunes the set-top box of today, which ${change}`, async ({ page, platform }) => {
    const { ir_appliances } = await platform.world();
    // The id is taken out of the copy, so that the new box is created from the same data but not
    // under the id of the deleted one.
    const { _id: id, ...box } = ir_appliances.find(({ type }) => type === 'Set Top Box')!;
    const codeset = 'codeset-provider-3-set-top-box-1';
    const remote = { remote_codeset: codeset, provider_id: 'provider-3' };
    await platform.signIn(page);
    // Another member of the home makes the change after this user has signed in, so what the page
    // loaded earlier may be out of date.
    if (change === 'was replaced') {
      await platform.ask('ravi', 'ir_appliances/myapps/delete', { id });
      await platform.ask('ravi', 'ir_appliances/new', { ...box, name: 'New Box', ...remote });
    } else {
      await platform.ask('ravi', 'ir_appliances/myapps', { id, ...remote });
      // The phone knows the new remote, but cannot load the list again.
      const listed = page.waitForResponse(/ir_appliances\/myapps/);
      await tabButton(page, 'Remotes').click();
      // The wait was set up before the tab was tapped, so a quick answer is not missed. `finished`
      // also waits for the body, so the fault below cannot touch this load.
      await (await listed).finished();
      await tabButton(page, 'Home').click();
      platform.expectLog(/500/);
      await platform.post('fault', { path: 'ir_appliances/myapps', status: 500, times: 9 });
    }
    await bell(page, ', 4').click();
    await notice(page, 'City Quiz').getByRole('button', { name: 'Watch Now' }).click();
    await expect(toast(page, 'Playing City Quiz')).toBeVisible();
    const { source2_channel_id: ids } = channels.find(
      ({ channelname }) => channelname === 'News Seven',
    )!;
    const provider = providers.find(({ id: one }) => one === 'provider-3')!;
    // The number belongs to the new provider: its table is looked up with the first id of the
    // channel, so the number known for the old provider would not pass.
    const channel = String(listChannelNumbers(provider)[ids[0]!]);
    const [sent] = await platform.sent('cloud', 'watch_now');
    const [keys] = (await platform.world()).codesets.find(({ _id }) => _id === codeset)!.keys;
    // The number is sent digit by digit: '107' would become the codes of the keys 1, 0 and 7,
    // joined by commas.
    const codes = Array.from(channel, (digit) => keys![digit]).join(',');
    expect(sent?.body).toMatchObject({ channelid: channel, codes });
  });

test('a reminder for a deleted set-top box says so and sends nothing', async ({
  page,
  platform,
}) => {
  await openList(page, platform);
  // The list is already open when the box is deleted, so the card still offers Watch Now and the
  // app has to find out when it is pressed.
  await platform.ask('ravi', 'ir_appliances/myapps/delete', { id: 'set-top-box' });
  await notice(page, 'City Quiz').getByRole('button', { name: 'Watch Now' }).click();
  await expect(toast(page, 'This remote is no longer in the home.')).toBeVisible();
  await expect(notice(page, 'City Quiz')).toContainText('This is no longer there.');
  expect(await platform.sent('cloud', 'watch_now')).toEqual([]);
});

test('notifications are loaded page by page, and late pages of an older list are ignored', async ({
  page,
  platform,
}) => {
  // Scene n lies n minutes before the last local midnight, so the list runs from the newest to the
  // oldest as n grows.
  const midnight = new Date().setHours(0, 0, 0, 0);
  const one = (n: number, display_time = midnight - n * 60_000) => ({
    _id: `n${n}`,
    type: 'SCENE',
    seen: true,
    display_time,
    data: { superType: 'Scenes', notif_heading: `Scene ${n}.` },
  });
  // The first minute of a day is listed under the day before.
  const all = Array.from({ length: 40 }, (_, n) => one(n));
  all[0]!.display_time = midnight + 62_000;
  all[1]!.display_time = midnight + 60_000;
  await page.route(/get_all/, (route) => {
    // Offset 0 gives scenes 0 to 19 and offset 20 gives 20 to 39; from 40 on the answer is an
    // empty list.
    const offset = Number(new URL(route.request().url()).searchParams.get('offset'));
    return route.fulfill({ json: all.slice(offset, offset + 20) });
  });
  await platform.post('phone', { platform: 'ios' });
  await platform.signIn(page);
  await bell(page, ', 4').click();
  const rows = page.locator('notifications-card');
  await expect(rows).toHaveCount(20);
  // Scene 0 is 62 seconds past midnight and starts the new day. Scene 1, at exactly 60 seconds,
  // still belongs to the day before, so the first group has one row.
  await expect(page.getByRole('list').filter({ hasText: 'Scene 0.' }).locator(rows)).toHaveCount(1);

  // Keeps back the second page while a notification makes the app load the list again from offset
  // 0. The old page is released after that reload has been requested and must be dropped.
  const release = await holdAnswer(page, /offset=20/);
  const asked = page.waitForRequest(/offset=20/);
  await rows.last().scrollIntoViewIfNeeded();
  await asked;
  const reloaded = page.waitForRequest(/offset=0/);
  await platform.post('phone', { notification: { title: 'News' } });
  await reloaded;
  await release();
  // Appending the late page would give 40 rows here. Scrolling again has to ask for the second
  // page anew, which then does count.
  await expect(rows).toHaveCount(20);
  await rows.last().scrollIntoViewIfNeeded();
  await expect(rows).toHaveCount(40);
  await expect(rows.last()).toContainText('Scene 39.');
});

test('a list that failed to load is not shown as empty', async ({ page, platform }) => {
  platform.expectLog(/500/);
  await platform.signIn(page);
  // Posted after signing in and valid for one request, so the list fails when it is opened and the
  // second try succeeds.
  await platform.post('fault', { path: 'notifications/get_all', status: 500 });
  await bell(page, ', 4').click();
  await answerDialog(page, 'Okay');
  await button(page, 'This could not be loaded. Tap to try again.').click();
  await expect(notice(page, 'Join request')).toBeVisible();
});

test('the support chat is updated live, and failed messages can be sent again', async ({
  page,
  platform,
}) => {
  platform.expectLog(/500/);
  await openTickets(page, platform);
  // After the reload no other screen has opened the broker connection.
  await page.reload();
  await shown(page)
    .getByRole('button', { name: /No Notifications/ })
    .click();
  await expect(bubbles(page)).toContainText(['Which phone do you use?']);
  await sendMessage(page, 'An old one');
  // With an array, `toContainText` checks the order but tolerates further bubbles. The exact
  // number is checked later with `toHaveCount`.
  await expect(bubbles(page)).toContainText(['Which phone', 'An old one']);
  // The answer of the support arrives about a minute later on the simulated clock. Nothing is done
  // on the page, so the bubble has to come through the live connection.
  await platform.post('clock', { advanceMs: 61_000 });
  await expect(bubbles(page)).toContainText(['Which phone', 'An old one', 'looking into it']);

  await platform.post('fault', { path: 'opsupport/comment', status: 500 });
  await sendMessage(page, 'Any news?');
  await answerDialog(page, 'Okay');
  // The chat is closed and opened again to show that the failed message is kept and can still be
  // sent.
  await button(page, 'Close').click();
  await shown(page)
    .getByRole('button', { name: /No Notifications/ })
    .click();
  await button(page, 'Not sent. Send again').click();
  await expect(button(page, 'Not sent. Send again')).toHaveCount(0);
  // The opening question, the old message, the reply and the message sent again make four; the
  // failed attempt must not leave a bubble of its own.
  await expect(bubbles(page)).toHaveCount(4);
  const { conversation } = (await platform.world()).tickets[0]!;
  // `slice(1)` skips the opening question. The exact comparison shows that 'Any news?' was stored
  // once and after the reply.
  expect(conversation.map(({ message }) => message).slice(1)).toEqual([
    'An old one',
    'Thank you, we are looking into it.',
    'Any news?',
  ]);

  await button(page, 'Close').click();
  await expect(page.locator('page-ticket-details')).toHaveCount(0);
  const conversationRequests = async () =>
    (await platform.sent('cloud', 'opsupport/conversation')).length;
  const before = await conversationRequests();
  await platform.post('clock', { advanceMs: 61_000 });
  // Waits until the next reply is stored as the fifth message. Comparing the requests before that
  // would prove nothing, since there would be no news to load.
  await expect.poll(async () => (await platform.world()).tickets[0]!.conversation.length).toBe(5);
  // A closed chat must no longer react to new messages, so the number of requests stays as it was.
  expect(await conversationRequests()).toBe(before);
});

test('the chat shows whether a message with a lost answer was received', async ({
  page,
  platform,
}) => {
  platform.expectLog(/WebSocket|ERR_/);
  await openTickets(page, platform);
  await shown(page)
    .getByRole('button', { name: /No Notifications/ })
    .click();
  await expect(bubbles(page)).toHaveCount(1);
  // Without the broker no live update can reveal that a message arrived, so the chat has to find
  // out in another way.
  await platform.post('power', { broker: false });
  // The first bubble is there already, so the two messages bring the count to 2 and 3. Both say
  // 'Yes', so the second must not be taken for the first.
  for (const count of [2, 3]) {
    await platform.post('fault', { path: 'opsupport/comment', lost: true });
    await sendMessage(page, 'Yes');
    await expect(bubbles(page)).toHaveCount(count);
    await expect(page.locator('support-chat-bubble.pending')).toHaveCount(0);
  }
  await expect(button(page, 'Not sent. Send again')).toHaveCount(0);
  // One question and two messages: a message whose answer was lost must not be stored twice.
  expect((await platform.world()).tickets[0]!.conversation).toHaveLength(3);
});

test('a complaint about a device is created once and listed', async ({ page, platform }) => {
  await openTickets(page, platform);
  await button(page, 'New Complaint').click();
  const pick = async (row: RegExp, choice: string) => {
    // A double click must open a single sheet. A second one would make the choice below ambiguous
    // or remain open afterwards.
    await shown(page).getByRole('button', { name: row }).dblclick();
    await page.locator('ion-action-sheet').getByRole('button', { name: choice }).click();
    await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  };
  await pick(/^Issue Type/, 'Hardware related');
  // The lookahead keeps this from matching the row 'Issue Type' as well, which starts with the
  // same word.
  await pick(/^Issue(?! Type)/, 'Sensor issues');
  // Sent without a device on purpose. The user gets a message, and the count of requests at the
  // end shows that nothing was sent.
  await button(page, 'Submit').click();
  await expect(page.getByText('Please Select the Device')).toBeVisible();
  await pick(/^Device/, 'Kitchen Door in Kitchen');
  await expect(shown(page).getByLabel('Issue Title')).not.toBeEditable();
  await shown(page).getByLabel('Description').fill('It is open all day');
  // It is listed before the reload that brings its number.
  const release = await holdAnswer(page, /opsupport$/);
  // The second click must not create another ticket.
  await button(page, 'Submit').dblclick();
  await expect(page.getByText('Ticket Registered!')).toBeVisible();
  // There is nothing between '#' and the dot yet, because the list that brings the number is still
  // held back.
  await expect(shown(page).locator('ion-item').last()).toContainText(/Sensor issues.*# • Pending/);
  await release();
  await expect(shown(page).locator('ion-item').last()).toContainText('#1003');

  const [sent, ...more] = await platform.sent('cloud', 'opsupport/new');
  // Two attempts to submit, one of them a double click, must leave exactly one request.
  expect(more).toEqual([]);
  expect(sent!.body).toMatchObject({
    title: 'Sensor issues',
    priority: '2',
    ticket_type: 'hardware',
    status: 'pending',
    deviceObj: { device_name: 'Kitchen Door' },
  });
});

test('after a lost answer only the remaining action is offered', async ({ page, platform }) => {
  platform.expectLog(/ERR_|Failed to load/);
  await openList(page, platform);
  // The cloud carries out the request and just its answer is lost, as the stored `is_cancelled`
  // shows below.
  await platform.post('fault', { path: 'schedules/dismiss_schedule', lost: true });
  await notice(page, 'Porch Light').getByRole('button', { name: 'Cancel' }).click();
  // The app cannot rely on the answer, yet it must not offer the cancelled run for cancelling
  // again; one button remains.
  await expect(notice(page, 'Porch Light').getByRole('button')).toHaveCount(1);
  const { schedules } = await platform.world();
  expect(schedules.find(({ _id }) => _id === 'porch-at-dusk')!.is_cancelled).toBe(true);
});

test('a reminder that was removed elsewhere is not shown as set', async ({ page, platform }) => {
  await platform.signIn(page);
  const programid = await remindOfNext(platform);
  // The new reminder may change the count in the name, so the beginning of the name is enough
  // here.
  await page.getByRole('button', { name: /^Notifications/ }).click();
  const open = () => notice(page, 'Tonight').getByRole('button').first().click();
  await open();
  await expect(button(page, 'Reminder Set')).toBeVisible();
  await button(page, 'Close').click();
  // Removed by a direct request, so the page still has its older knowledge that the reminder is
  // set.
  await platform.ask('asha', 'epg/reminder', { programid, action: 'remove' });
  await open();
  // Waits for the details to be drawn. Otherwise the count of 0 below could pass before the button
  // had a chance to appear.
  await expect(page.locator('page-program-details')).toContainText('More Info');
  await expect(button(page, 'Reminder Set')).toHaveCount(0);
});

test('a notification about a deleted record says so and can no longer be answered', async ({
  page,
  platform,
}) => {
  platform.expectLog(/404/);
  await openList(page, platform);
  // Deleted after the list was loaded, so the card still has its buttons and the answer to it
  // fails with 404.
  await platform.ask('ravi', 'schedules/delete', { scheduleId: 'porch-at-dusk' });
  await notice(page, 'Porch Light').getByRole('button', { name: 'Continue' }).click();
  await answerDialog(page, 'Okay');
  await expect(notice(page, 'Porch Light')).toContainText('This is no longer there.');
  await expect(notice(page, 'Porch Light').getByRole('button')).toHaveCount(1);
});

test('invalid numbers and times are shown as empty', async ({ page, platform }) => {
  await platform.signIn(page);
  // Objects stand where a number and a time belong. Printed without a check they would show as
  // '[object Object]' or 'Invalid Date'.
  const invalidTicket = {
    ticket_number: { of: 7 },
    title: 'Fuse Replacement',
    createdAt: {},
    status: 'pending',
  };
  await platform.post('fault', {
    path: 'opsupport',
    status: 200,
    body: [{ _id: 'odd', ...invalidTicket }],
  });
  await page.goto(`${platform.url}/app/settings/TicketsListPage`);
  // The pattern covers the whole text of the single row, so anything printed after '#' or in place
  // of the time would fail.
  await expect(shown(page).locator('ion-item')).toHaveText([
    /^\s*Fuse Replacement\s*#\s*•\s*Pending\s*$/,
  ]);
});

test('a notification about a deleted ticket says so', async ({ page, platform }) => {
  // The answer succeeds but is an empty object, so the app has to recognise the missing ticket by
  // its content, not by an error status.
  await page.route(/opsupport\/ticket/, (route) => route.fulfill({ json: {} }));
  await openList(page, platform);
  await notice(page, 'You have an answer').getByRole('button').click();
  await expect(dialog(page)).toContainText("The ticket doesn't exist");
  await expect(page.locator('page-ticket-details')).toHaveCount(0);
});
