/*
 * Checks who receives an app event while pages enter, leave and are destroyed. The pages are
 * opened without navigation: `open` puts one into an outlet element, and the tests fire Ionic's
 * page events by hand. All handlers write to the shared `receivers`, which is emptied before each
 * event is published.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { onAppEventWhileShown } from './on-app-event';

let receivers: string[];

@Component({ selector: 'page-part', template: '' })
class PagePart {
  protected readonly bound = onAppEventWhileShown('__entered_home', () => receivers.push('part'));
}

@Component({
  selector: 'test-page',
  imports: [PagePart],
  template: `
    @if (hasPart()) {
      <page-part />
    }
  `,
})
class TestPage {
  readonly hasPart = signal(false);
  readonly name = signal('page');
  protected readonly bound = onAppEventWhileShown('__entered_home', () =>
    receivers.push(this.name()),
  );
}

function open() {
  const page = TestBed.createComponent(TestPage);
  const outlet = document.body.appendChild(document.createElement('ion-router-outlet'));
  // The page must be a direct child of the outlet, as a part finds its page that way.
  outlet.append(page.nativeElement as Element);
  return {
    page,
    fire: (event: string) => (page.nativeElement as Element).dispatchEvent(new CustomEvent(event)),
  };
}

function receiversOfEvent() {
  receivers = [];
  TestBed.inject(EventsService).publish('__entered_home');
  return receivers;
}

it('receives events only while the page is shown, and keeps the subscriptions of other pages', () => {
  const other = open();
  other.page.componentInstance.name.set('other');
  other.fire('ionViewWillEnter');
  const { page, fire } = open();

  expect(receiversOfEvent()).toEqual(['other']);
  fire('ionViewWillEnter');
  // Entering twice without leaving must not subscribe twice.
  fire('ionViewWillEnter');
  expect(receiversOfEvent()).toEqual(['other', 'page']);
  fire('ionViewWillLeave');
  expect(receiversOfEvent()).toEqual(['other', 'page']);
  fire('ionViewDidLeave');
  expect(receiversOfEvent()).toEqual(['other']);
  fire('ionViewWillEnter');
  // The page is destroyed while entered, so no leave event unsubscribes it.
  page.destroy();
  expect(receiversOfEvent()).toEqual(['other']);
});

it('works in a component of the page, which may be created later and destroyed earlier', async () => {
  const { page, fire } = open();
  fire('ionViewWillEnter');
  const put = async (hasPart: boolean) => {
    // Waits until the part is created or destroyed and its callback after rendering has run.
    page.componentInstance.hasPart.set(hasPart);
    await page.whenStable();
  };
  // The part has missed the enter event and subscribes because its page is not hidden.
  await put(true);
  expect(receiversOfEvent()).toEqual(['page', 'part']);
  fire('ionViewDidLeave');
  expect(receiversOfEvent()).toEqual([]);
  fire('ionViewWillEnter');
  expect(receiversOfEvent()).toEqual(['page', 'part']);
  await put(false);
  // The page's element lives on, so this would subscribe the destroyed part again if its listener
  // were still there.
  fire('ionViewWillEnter');
  expect(receiversOfEvent()).toEqual(['page']);
});
