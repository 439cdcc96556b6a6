import { afterNextRender, DestroyRef, ElementRef, inject } from '@angular/core';
import { EventsService } from '../events.service';
import { AppEvents } from '../app-events';

/** Hears a topic as long as the caller lives, also while another page covers it. */
export function onAppEvent<T extends keyof AppEvents>(
  topic: T,
  handler: (...payload: AppEvents[T]) => void,
) {
  const events = inject(EventsService);
  events.subscribe(topic, handler);
  inject(DestroyRef).onDestroy(() => events.unsubscribe(topic, handler));
}

/**
 * Hears a topic while the page or modal is on screen that calls, or in which the calling component
 * stands; releases only its own handler.
 */
export function onAppEventWhileShown<T extends keyof AppEvents>(
  topic: T,
  handler: (...payload: AppEvents[T]) => void,
) {
  const events = inject(EventsService);
  const caller = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const life = new AbortController();
  const release = () => events.unsubscribe(topic, handler);
  const listen = () => {
    release();
    events.subscribe(topic, handler);
  };
  const follow = (page: Element) => {
    page.addEventListener('ionViewWillEnter', listen, { signal: life.signal });
    // Not WillLeave: a back swipe that is given up fires it on the page that stays.
    page.addEventListener('ionViewDidLeave', release, { signal: life.signal });
  };
  follow(caller);
  // Ionic tells the page alone, and a part of it may come when the page has entered already.
  afterNextRender(() => {
    const page = caller.closest('ion-router-outlet > *, ion-modal > *');
    if (!page || page === caller || life.signal.aborted) return;
    follow(page);
    if (!page.matches('.ion-page-hidden')) listen();
  });
  inject(DestroyRef).onDestroy(() => {
    life.abort();
    release();
  });
}
