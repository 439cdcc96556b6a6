import { afterNextRender, DestroyRef, ElementRef, inject } from '@angular/core';
import { EventsService } from '../events.service';
import { AppEvents } from '../app-events';

/** Subscribes to an event until the caller is destroyed, also while another page covers it. */
export function onAppEvent<T extends keyof AppEvents>(
  topic: T,
  handler: (...payload: AppEvents[T]) => void,
) {
  const events = inject(EventsService);
  events.subscribe(topic, handler);
  inject(DestroyRef).onDestroy(() => events.unsubscribe(topic, handler));
}

/** Subscribes to an event only while the page or modal of the caller is shown. */
export function onAppEventWhileShown<T extends keyof AppEvents>(
  topic: T,
  handler: (...payload: AppEvents[T]) => void,
) {
  const events = inject(EventsService);
  const caller = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const destruction = new AbortController();
  const unsubscribe = () => events.unsubscribe(topic, handler);
  const subscribe = () => {
    unsubscribe();
    events.subscribe(topic, handler);
  };
  const followPage = (page: Element) => {
    const { signal } = destruction;
    page.addEventListener('ionViewWillEnter', subscribe, { signal });
    // Not WillLeave, which a cancelled back swipe fires although the page stays.
    page.addEventListener('ionViewDidLeave', unsubscribe, { signal });
  };
  followPage(caller);
  // Ionic fires these events only on pages; a component may be created after its page has entered.
  afterNextRender(() => {
    const page = caller.closest('ion-router-outlet > *, ion-modal > *');
    if (!page || page === caller || destruction.signal.aborted) return;
    followPage(page);
    if (!page.matches('.ion-page-hidden')) subscribe();
  });
  inject(DestroyRef).onDestroy(() => {
    destruction.abort();
    unsubscribe();
  });
}
