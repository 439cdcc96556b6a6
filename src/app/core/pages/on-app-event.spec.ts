import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { onAppEventWhileShown } from './on-app-event';

let heard: string[];

@Component({ selector: 'page-part', template: '' })
class PagePart {
  protected readonly bound = onAppEventWhileShown('__entered_home', () => heard.push('part'));
}

@Component({
  selector: 'page-heard',
  imports: [PagePart],
  template: `
    @if (hasPart()) {
      <page-part />
    }
  `,
})
class HeardPage {
  readonly hasPart = signal(false);
  readonly name = signal('page');
  protected readonly bound = onAppEventWhileShown('__entered_home', () => heard.push(this.name()));
}

function open() {
  const page = TestBed.createComponent(HeardPage);
  const outlet = document.body.appendChild(document.createElement('ion-router-outlet'));
  outlet.append(page.nativeElement as Element);
  return {
    page,
    happens: (event: string) =>
      (page.nativeElement as Element).dispatchEvent(new CustomEvent(event)),
  };
}

function hears() {
  heard = [];
  TestBed.inject(EventsService).publish('__entered_home');
  return heard;
}

it('hears a topic between entry and leaving, and leaves the other pages their own', () => {
  const other = open();
  other.page.componentInstance.name.set('other');
  other.happens('ionViewWillEnter');
  const { page, happens } = open();

  expect(hears()).toEqual(['other']);
  happens('ionViewWillEnter');
  happens('ionViewWillEnter');
  expect(hears()).toEqual(['other', 'page']);
  happens('ionViewWillLeave');
  expect(hears()).toEqual(['other', 'page']);
  happens('ionViewDidLeave');
  expect(hears()).toEqual(['other']);
  happens('ionViewWillEnter');
  page.destroy();
  expect(hears()).toEqual(['other']);
});

it('follows the page also from a part of it, which may come late and go early', async () => {
  const { page, happens } = open();
  happens('ionViewWillEnter');
  const put = async (hasPart: boolean) => {
    page.componentInstance.hasPart.set(hasPart);
    await page.whenStable();
  };
  await put(true);
  expect(hears()).toEqual(['page', 'part']);
  happens('ionViewDidLeave');
  expect(hears()).toEqual([]);
  happens('ionViewWillEnter');
  expect(hears()).toEqual(['page', 'part']);
  await put(false);
  happens('ionViewWillEnter');
  expect(hears()).toEqual(['page']);
});
