import { DestroyRef, ElementRef, inject } from '@angular/core';
import { EventsService } from '../events.service';
import { Topics } from '../topics';

/** Hears a topic as long as the caller lives, also while another page covers it. */
export function whileAlive<T extends keyof Topics>(
  topic: T,
  handler: (...payload: Topics[T]) => void,
) {
  const events = inject(EventsService);
  events.subscribe(topic, handler);
  inject(DestroyRef).onDestroy(() => events.unsubscribe(topic, handler));
}

/** Hears a topic while the calling page or modal is on screen; releases only its own handler. */
export function whileShown<T extends keyof Topics>(
  topic: T,
  handler: (...payload: Topics[T]) => void,
) {
  const events = inject(EventsService);
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const release = () => events.unsubscribe(topic, handler);
  const listen = () => {
    release();
    events.subscribe(topic, handler);
  };
  page.addEventListener('ionViewWillEnter', listen);
  // Not WillLeave: a back swipe that is given up fires it on the page that stays.
  page.addEventListener('ionViewDidLeave', release);
  inject(DestroyRef).onDestroy(release);
}
