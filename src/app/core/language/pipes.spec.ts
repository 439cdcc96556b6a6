/*
 * Checks the pipes for temperatures, switch states and parts of a time. The temperatures are
 * rendered by a small component, since they must follow a change of the unit while the page stays
 * open.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { LocalService, UserPrefs } from '../storage/local.service';
import { TemperaturePipe } from './temperature.pipe';
import { TimeFormatterPipe } from './time-formatter.pipe';
import { ToggleValuePipe } from './toggle-value.pipe';

const prefs = signal<Partial<UserPrefs>>({ temp: 'c' });

@Component({
  imports: [TemperaturePipe],
  template: `@for (value of values; track $index) {
      {{ value | temperaturePipe }};
    }
    {{ '23.46' | temperaturePipe: 1 }}`,
})
class Temperatures {
  protected readonly values = [25, 22.5, '23.46', 0, '0', 'n/a', '', null, undefined];
}

it("shows temperatures in the user's unit, also after it was changed", async () => {
  // getUserPrefs is the signal itself, so rendering reads it and a change renders the page again.
  TestBed.configureTestingModule({
    providers: [{ provide: LocalService, useValue: { getUserPrefs: prefs } }],
  });
  const page = TestBed.createComponent(Temperatures);
  await page.whenStable();
  const shown = () => (page.nativeElement as HTMLElement).textContent.replace(/\s/g, '');
  expect(shown()).toBe('25;22.5;23.5;0;0;n/a;;;;23.5');
  prefs.set({ temp: 'f' });
  await page.whenStable();
  // 23.46 °C is 42.228 + 32 = 74.228, shown as 74.2; texts that are no number stay as they are.
  expect(shown()).toBe('77;72.5;74.2;32;32;n/a;;;;74.2');
});

it('formats switch states and pads parts of a time', () => {
  const toggle = new ToggleValuePipe();
  expect(
    [1, 2, true, '1', 0, '0', false, undefined].map((state) => toggle.transform(state)),
  ).toEqual(['ON', 'ON', 'ON', 'ON', 'OFF', 'OFF', 'OFF', 'OFF']);
  const digits = new TimeFormatterPipe();
  // Only numbers below 10 are padded: 45 stays a number, and texts are returned unchanged.
  expect([0, 7, 45, '00', ''].map((value) => digits.transform(value))).toEqual([
    '00',
    '07',
    45,
    '00',
    '',
  ]);
});
