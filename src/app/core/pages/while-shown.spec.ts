/*
 * Sends Ionic's page events by hand to two pages of the same class and counts what each hears of
 * one topic. `hears` publishes once and returns how much the first page's count has grown.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { whileShown } from './while-shown';

@Component({ selector: 'page-heard', template: '' })
class HeardPage {
  heard = 0;
  protected readonly bound = whileShown('__entered_home', () => this.heard++);
}

it('hears a topic between entry and leaving, and leaves the other pages their own', () => {
  const events = TestBed.inject(EventsService);
  const [page, other] = [HeardPage, HeardPage].map((type) => TestBed.createComponent(type));
  const happens = (event: string) => page!.nativeElement.dispatchEvent(new CustomEvent(event));
  const hears = () => {
    const before = page!.componentInstance.heard;
    events.publish('__entered_home');
    return page!.componentInstance.heard - before;
  };
  other!.nativeElement.dispatchEvent(new CustomEvent('ionViewWillEnter'));

  expect(hears()).toBe(0);
  happens('ionViewWillEnter');
  // A second entry without leaving must not subscribe the handler twice.
  happens('ionViewWillEnter');
  expect(hears()).toBe(1);
  happens('ionViewWillLeave');
  // A back swipe may still be given up here, so the page goes on listening.
  expect(hears()).toBe(1);
  happens('ionViewDidLeave');
  expect(hears()).toBe(0);
  happens('ionViewWillEnter');
  page!.destroy();
  expect(hears()).toBe(0);
  // One for each of the five calls of `hears`: the first page's leaving and destruction do not
  // touch this handler.
  expect(other!.componentInstance.heard).toBe(5);
});
