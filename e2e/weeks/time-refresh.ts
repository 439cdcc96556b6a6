/*
 * Leaves pages open while the home's clock is moved on by hours or to another day, then checks
 * that they show current data without being opened again. Reads are polled, since a page takes a
 * moment to follow the clock. Where a refresh could be mistaken for old content, a value is taken
 * before the jump and compared afterwards.
 */
import { answerDialog, button, expect, switchButton, shown } from '../app.ts';
import { expectCurrentProgrammes, guideRow } from '../guide.ts';
import type { Scenario } from './household.ts';

/** Open screens are refreshed as time passes, and keep their position. */
export const timeRefresh: Scenario[] = [
  {
    day: 11,
    title:
      'the guide stays open on Ravi’s phone overnight, and shows the current programmes in the morning',
    run: async (home) => {
      const { ravi } = home;
      await home.openGuide(ravi);
      const tvShows = guideRow(ravi, 'TV Shows');
      await expectCurrentProgrammes(ravi, tvShows);
      await home.advanceToDay(12);
      // The guide is not reopened after the night, so the same row must have been refreshed in
      // place. The next step of 0.7 hours, or 42 minutes, checks that the refreshing goes on after
      // the first time.
      await expectCurrentProgrammes(ravi, tvShows);
      await home.advanceHours(0.7);
      await expectCurrentProgrammes(ravi, tvShows);
    },
  },
  {
    day: 12,
    title: 'Ravi returns to a long list of films, which has kept its position',
    run: async (home) => {
      const { ravi } = home;
      const languages = 'English,Hindi,Telugu,Tamil,Kannada,Malayalam';
      await home.openGuide(ravi, 'Set Top Box', languages);
      await guideRow(ravi, 'Movies').getByRole('button', { name: 'View More' }).click();
      const cards = ravi.locator('ion-modal guide-card');
      // Scrolling to the last card makes the list load more, so this is repeated until there are
      // at least 25 cards and index 21 is well inside the list.
      await expect(async () => {
        await cards.last().scrollIntoViewIfNeeded();
        expect(await cards.count()).toBeGreaterThan(24);
      }).toPass();
      await cards.nth(21).evaluate((card) => card.scrollIntoView());
      const before = await cards.allInnerTexts();
      await home.advanceHours(3);
      await home.wake(ravi);
      // The position is measured only after the texts have changed. Measured earlier, it would
      // describe the old list and prove nothing about the refresh.
      await expect.poll(() => cards.allInnerTexts()).not.toEqual(before);
      // Finds the first card whose lower edge is more than 120 pixels below the top of the view.
      // Indexes 13 to 29 are close enough to 21; a list thrown back to its start gives about 0,
      // and no match gives -1, and both fail.
      const findFirstVisible = () =>
        cards.evaluateAll((all) =>
          all.findIndex((card) => card.getBoundingClientRect().bottom > 120),
        );
      // Approximate, since other films have names of other lengths.
      await expect.poll(async () => Math.abs((await findFirstVisible()) - 21)).toBeLessThan(9);
      await home.closeModals(ravi);
    },
  },
  {
    day: 13,
    title: 'the heater runs all night, and Asha’s dashboard adds up its energy from midnight',
    run: async (home) => {
      const { asha, platform } = home;
      const card = asha.locator('page-home ui-energy-card');
      // Takes the number before "units", so "18.4 units" gives 18.4. Text without such a number
      // gives NaN, which fails the comparison, so the poll tries again.
      const readEnergy = async () => Number(/([\d.]+)\s+units/.exec(await card.innerText())?.[1]);
      const { wd_id: device } = await home.findDevice('Water Heater');
      await home.openTab(asha, 'Devices');
      await switchButton(asha, 'Water Heater').click();
      await expect(switchButton(asha, 'Water Heater')).toHaveAttribute('aria-pressed', 'true');
      await home.openTab(asha, 'Home');
      await home.advanceToDay(14);
      // Two kilowatts for nine hours, and other devices.
      await expect.poll(readEnergy).toBeGreaterThanOrEqual(18);
      const morningEnergy = await readEnergy();
      // The limit leaves up to six units for other devices. The heater was already on before
      // midnight, and each hour of that wrongly counted would add two.
      expect(morningEnergy).toBeLessThan(24);
      await home.advanceHours(2);
      // Two more hours at two kilowatts add four units to the morning's figure.
      await expect.poll(readEnergy).toBeGreaterThanOrEqual(morningEnergy + 4);
      // Reports the heater's relay as off, so that it does not go on adding energy after this
      // entry.
      await platform.post('report', { device, payload: { relays: [0] } });
    },
  },
  {
    day: 14,
    title: 'Ravi locks the home, and Asha’s open dashboard is locked as well',
    run: async (home) => {
      const { asha, ravi } = home;
      await home.openTab(asha, 'Home');
      await home.openTab(ravi, 'Home');
      await button(ravi, 'Lock').click();
      await answerDialog(ravi, 'Lock', 'Lock Home?');
      await expect(button(ravi, 'Unlock Home')).toBeVisible();
      // Asha's page was opened before the lock and is left alone, so the passing hours are what
      // must bring the lock to it.
      await home.advanceHours(3);
      await button(asha, 'Unlock Home').click();
      await expect(shown(asha).getByRole('button', { name: /^Ceiling Light/ })).toBeVisible();
      // Checks the other direction: Asha has unlocked the home, and Ravi's untouched page must
      // drop its button within the hour.
      await home.advanceHours(1);
      await expect(button(ravi, 'Unlock Home')).toHaveCount(0);
    },
  },
];
