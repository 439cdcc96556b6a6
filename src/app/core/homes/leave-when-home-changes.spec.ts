/*
 * Switches homes under a page that calls `leaveWhenHomeChanges` and counts the calls of the mocked
 * `leave`. The parameters live in a signal outside the page, so the test can replace them while
 * the page stays mounted.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { NavService } from '../pages/nav.service';
import { LocalService } from '../storage/local.service';
import { leaveWhenHomeChanges } from './leave-when-home-changes';

const params = signal<string | undefined>('first');

@Component({ template: '' })
class FormPage {
  constructor() {
    leaveWhenHomeChanges('CreateScenePage', params);
  }
}

it('closes a page when the home changes, but not one that was opened since', async () => {
  const leave = vi.fn(() => Promise.resolve());
  vi.spyOn(TestBed.inject(NavService), 'isAt').mockReturnValue(true);
  vi.spyOn(TestBed.inject(NavService), 'leave').mockImplementation(leave);
  const switchTo = async (home: string) => {
    TestBed.inject(LocalService).setCurrentHome(home);
    TestBed.inject(EventsService).publish('__entered_home');
    await page.whenStable();
  };
  const page = TestBed.createComponent(FormPage);
  document.body.append(page.nativeElement as HTMLElement);
  await switchTo('lake');
  params.set('second');
  await page.whenStable();
  // The first switch came after the parameters `first`, so closings up to here do not count.
  leave.mockClear();
  params.set(undefined);
  await switchTo('hill');
  // New parameters make the page remember hill, the home at this moment. The switch to lake below
  // then differs from it.
  params.set('third');
  await page.whenStable();
  expect(leave).not.toHaveBeenCalled();
  await switchTo('lake');
  expect(leave).toHaveBeenCalledOnce();
});
