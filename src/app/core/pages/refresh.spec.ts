/*
 * Runs a small page with a chosen day through two midnights on a fake clock. The page must be
 * entered by its Ionic event first, since stale data is only announced to shown pages.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { dayChoice } from './day-choice';
import { onRefreshDue } from './refresh';

@Component({ selector: 'test-page', template: '' })
class TestPage {
  readonly choice = dayChoice();
  readonly loadedDays: string[] = [];

  constructor() {
    onRefreshDue(() => {
      this.choice.update();
      this.loadedDays.push(this.choice.day());
    });
  }
}

afterEach(() => vi.useRealTimers());

it('renews an open page at midnight, and keeps the day that the user has chosen', () => {
  vi.useFakeTimers({ now: new Date(2024, 4, 31, 23, 58) });
  // The timer publishes nothing while the document is hidden.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  const page = TestBed.createComponent(TestPage);
  (page.nativeElement as Element).dispatchEvent(new CustomEvent('ionViewWillEnter'));
  const { choice, loadedDays } = page.componentInstance;
  vi.advanceTimersByTime(60_000);
  expect(loadedDays).toEqual([]);
  // The clock passes from 23:59:00 to 00:00:30. The check at midnight sees a new date, although
  // five minutes have not passed.
  vi.advanceTimersByTime(90_000);
  expect(loadedDays).toEqual(['2024-06-01']);
  expect(choice.daysAgo(7)).toBe('2024-05-25');

  choice.choose('2024-06-01');
  vi.setSystemTime(new Date(2024, 5, 2, 0, 1));
  vi.advanceTimersByTime(10_000);
  // The chosen day is loaded again, while `daysAgo` already counts from June 2.
  expect(loadedDays).toEqual(['2024-06-01', '2024-06-01']);
  expect(choice.daysAgo(0)).toBe('2024-06-02');
});
