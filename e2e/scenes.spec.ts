/*
 * These tests cover the Scenes tab itself: playing scenes, stopping and starting routines, listing
 * workflows, and what is shown when loading fails or the cloud is away. Tapping a card opens a
 * group of buttons with the same name, and only a button in that group sends a request. Several
 * tests hold an answer back, or make the simulator fail, before the tap that it concerns, to check
 * how the page behaves with slow, outdated or refused answers. Results are read from the page,
 * from the requests sent and from the simulated world.
 */
import type { Locator, Page } from '@playwright/test';
import {
  segment,
  answerDialog,
  button,
  expect,
  holdAnswer,
  shown,
  tabButton,
  test,
  toast,
  dismissLoader,
} from './app.ts';
import type { Platform } from './app.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

const board = 'a4cf12000001';
const card = (page: Page, name: string) => shown(page).getByRole('button', { name });
const sceneButtons = (page: Page, name: string) =>
  shown(page).getByRole('group', { name, exact: true });

/** Taps the same position twice, whatever the first tap has brought there. */
const tapTwice = (locator: Locator) =>
  locator.evaluate(async (element) => {
    const { left, top } = element.getBoundingClientRect();
    // The element is looked up again for each tap, so the second one hits whatever lies 30 pixels
    // inside the card's old corner by then.
    const tap = () => (document.elementFromPoint(left + 30, top + 30) as HTMLElement).click();
    tap();
    // Three frames give the page time to draw what the first tap has opened.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    tap();
  });

async function openScenes(page: Page, platform: Platform, user = 'asha') {
  await platform.signIn(page, user);
  await page.getByRole('tab', { name: 'Scenes' }).click();
}

test('a scene is played by its button only, not by a double tap', async ({ page, platform }) => {
  const relays = async () =>
    (await platform.world()).devices.find(({ wd_id }) => wd_id === board)!.state.switch!.relays;
  await openScenes(page, platform);
  expect(await relays()).toEqual([1, 0, 1]);

  await tapTwice(card(page, 'Good Night'));
  await expect(sceneButtons(page, 'Good Night')).toBeVisible();
  // The buttons are open, but nothing has been played, so the second tap did not land on Play.
  expect(await platform.sent('cloud', 'scenes/trigger')).toEqual([]);
  await card(page, 'Movie Night').click();
  await expect(sceneButtons(page, 'Good Night')).toHaveCount(0);

  await sceneButtons(page, 'Movie Night').getByRole('button', { name: 'Play' }).click();
  await expect(toast(page, 'Scene Activated')).toBeVisible();
  // The relays were 1, 0, 1 before, so playing Movie Night has turned the first one off.
  expect(await relays()).toEqual([0, 0, 1]);
  const played = await platform.sent('cloud', 'scenes/trigger');
  expect(played.map(({ body }) => body)).toEqual([{ sceneId: 'movie-night' }]);
  await expect(sceneButtons(page, 'Movie Night')).toHaveCount(0);
});

test('a scene is played while another one is still pending', async ({ page, platform }) => {
  await openScenes(page, platform);
  const play = async (name: string) => {
    await card(page, name).click();
    await sceneButtons(page, name).getByRole('button', { name: 'Play' }).click();
  };
  await expect(card(page, 'Wake Up')).toBeVisible();
  // Only one answer is held back: Good Night is confirmed below while Movie Night is still
  // pending.
  const release = await holdAnswer(page, /scenes\/trigger/);
  await play('Movie Night');
  await dismissLoader(page);
  await expect(card(page, 'Movie Night')).toHaveAttribute('aria-busy', 'true');
  await play('Good Night');
  await expect(toast(page, 'Scene Activated')).toBeVisible();
  const played = await platform.sent('cloud', 'scenes/trigger');
  expect(played.map(({ body }) => body)).toEqual([
    { sceneId: 'movie-night' },
    { sceneId: 'good-night' },
  ]);
  // Each card has its own busy state, so the end of one request must not clear or keep the state
  // of the other.
  await expect(card(page, 'Good Night')).toHaveAttribute('aria-busy', 'false');
  await release();
  await expect(card(page, 'Movie Night')).toHaveAttribute('aria-busy', 'false');
});

test('a routine is stopped and started, and a refusal changes nothing', async ({
  page,
  platform,
}) => {
  await openScenes(page, platform);
  const routine = sceneButtons(page, 'Wake Up');
  const isActive = async () => (await platform.world()).scheduleScens[0]!.isActive;

  platform.expectLog(/500/);
  // The fault applies to one request only, so the same button works on the next attempt.
  await platform.post('fault', { path: 'scheduleScenes/triggerActive', status: 500 });
  await card(page, 'Wake Up').click();
  await routine.getByRole('button', { name: 'Stop' }).click();
  await answerDialog(page, 'Okay');
  await expect(page.getByRole('alertdialog')).toHaveCount(0);

  // This list was requested before the routine was stopped.
  await tabButton(page, 'Home').click();
  // The list is requested on returning to the tab, so the answer must be held before that.
  const releaseList = await holdAnswer(page, /scenes\/get/);
  await tabButton(page, 'Scenes').click();
  await card(page, 'Wake Up').click();
  await routine.getByRole('button', { name: 'Stop' }).click();
  await expect(toast(page, 'Scene Deactivated')).toBeVisible();
  expect(await isActive()).toBe(false);
  // The outdated list still says that the routine is active. It must not replace the newer state,
  // or the group below would offer Stop instead of Play.
  await releaseList();
  await card(page, 'Wake Up').click();
  await routine.getByRole('button', { name: 'Play' }).click();
  await expect(toast(page, 'Scene Activated')).toBeVisible();
  expect(await isActive()).toBe(true);
});

test('workflows are listed in their own segment with their times', async ({ page, platform }) => {
  await openScenes(page, platform);
  await segment(page, 'Workflows').click();
  await expect(shown(page).locator('ion-item')).toHaveText([
    /Starts At\s*9:00 AM\s*Hot Days\s*Kitchen\s*Ends At\s*7:00 PM/,
  ]);
  await segment(page, 'Scenes').click();
  await expect(card(page, 'Wake Up')).toContainText('6:30 AM');
});

test('a home without scenes explains how to add them, unless loading failed', async ({
  page,
  platform,
}) => {
  platform.expectLog(/500/);
  // Two failures cover the first load and the first retry, and the third request succeeds.
  await platform.post('fault', { path: 'scenes/get', status: 500, times: 2 });
  await openScenes(page, platform, 'leo');
  await expect(shown(page)).toContainText('could not be loaded');
  await expect(shown(page)).not.toContainText('No Scenes/Routines yet!');
  await shown(page).getByText('could not be loaded').click();
  // The message looks the same before and after a failed retry, so the number of requests shows
  // that the first tap has had its effect.
  await expect.poll(async () => (await platform.sent('cloud', 'scenes/get')).length).toBe(2);
  await shown(page).getByText('could not be loaded').click();
  await expect(shown(page)).toContainText('No Scenes/Routines yet!');
});

test('without the cloud the tab offers to reconnect, and does so by itself', async ({
  page,
  platform,
}) => {
  await openScenes(page, platform);
  await expect(card(page, 'Wake Up')).toBeVisible();
  platform.expectLog(/ERR_|WebSocket|Failed to load/);
  await platform.post('power', { cloud: false });
  await page.getByRole('tab', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'Go to Offline Mode' }).click();
  await page.getByRole('tab', { name: 'Scenes' }).click();
  await expect(button(page, 'RETRY')).toBeVisible();
  await expect(shown(page)).toContainText('But Still you can switch on/off');
  await expect(segment(page, 'Workflows')).toHaveCount(0);
  // This attempt is made while the cloud is still off. The list must then appear without another
  // tap.
  await button(page, 'RETRY').click();
  await platform.post('power', { cloud: true });
  await expect(card(page, 'Wake Up')).toBeVisible();
});
