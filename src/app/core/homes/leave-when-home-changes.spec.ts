import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { NavService } from '../pages/nav.service';
import { LocalService } from '../storage/local.service';
import { leaveWhenHomeChanges } from './leave-when-home-changes';

const visit = signal<string | undefined>('first');

@Component({ template: '' })
class FormPage {
  constructor() {
    leaveWhenHomeChanges('CreateScenePage', visit);
  }
}

it('takes a page along when its home is left, and no page that was opened since', async () => {
  const leave = vi.fn(() => Promise.resolve());
  vi.spyOn(TestBed.inject(NavService), 'isAt').mockReturnValue(true);
  vi.spyOn(TestBed.inject(NavService), 'leave').mockImplementation(leave);
  const enter = async (home: string) => {
    TestBed.inject(LocalService).setCurrentHome(home);
    TestBed.inject(EventsService).publish('__entered_home');
    await page.whenStable();
  };
  const page = TestBed.createComponent(FormPage);
  document.body.append(page.nativeElement as HTMLElement);
  await enter('lake');
  visit.set('second');
  await page.whenStable();
  leave.mockClear();
  visit.set(undefined);
  await enter('hill');
  visit.set('third');
  await page.whenStable();
  expect(leave).not.toHaveBeenCalled();
  await enter('lake');
  expect(leave).toHaveBeenCalledOnce();
});
