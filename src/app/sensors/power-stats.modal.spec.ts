/*
 * Runs the modal across midnight at the end of June with a mocked energy request, and checks both
 * the requests and the total on screen.
 */
import { TestBed } from '@angular/core/testing';
import { DataService } from '../core/rest/data.service';
import { PowerStatsPage } from './power-stats.modal';

afterEach(() => vi.useRealTimers());

it('keeps the chosen month open when the next one begins, and then loads it to its end', async () => {
  // Starts two minutes before July. Only `Date` and `setInterval` are faked, so other timers still
  // run while `whenStable` is awaited.
  vi.useFakeTimers({ now: new Date(2024, 5, 30, 23, 58), toFake: ['Date', 'setInterval'] });
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  const loaded: string[] = [];
  vi.spyOn(TestBed.inject(DataService).background, 'postGetEnergyData').mockImplementation(
    ({ timefrom, timeto }, ok) => {
      const [from, to] = [new Date(timefrom), new Date(timeto)];
      loaded.push(`${from.getMonth() + 1}: ${to.getDate()}`);
      // The energy in kWh equals the month's number, so the total tells which month is shown.
      ok([{ _id: 1, avg_energy: 3_600_000 * (from.getMonth() + 1) }]);
    },
  );
  const page = TestBed.createComponent(PowerStatsPage);
  const host = page.nativeElement as HTMLElement;
  await page.whenStable();
  expect(loaded).toEqual(['6: 30', '5: 31', '4: 30']);
  const total = () => host.querySelector('.total strong')?.textContent;
  expect(total()).toBe('6');
  const choose = (value: number) =>
    host
      .querySelector('ion-segment')!
      .dispatchEvent(new CustomEvent('ionChange', { detail: { value } }));
  choose(1);
  await page.whenStable();
  expect(total()).toBe('5');

  host.dispatchEvent(new CustomEvent('ionViewWillEnter'));
  // Moves the clock to 00:01 on 1 July, which makes May the third month instead of the second.
  vi.advanceTimersByTime(3 * 60_000);
  await page.whenStable();
  expect(total()).toBe('5');
  expect(loaded.slice(3)).toEqual(['7: 1', '6: 30', '5: 31']);
  choose(0);
  await page.whenStable();
  expect(total()).toBe('7');
});
