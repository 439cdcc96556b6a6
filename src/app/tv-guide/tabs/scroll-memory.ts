/*
 * Records how far the page is scrolled while its own tab is visible, and scrolls back there on
 * request.
 */
import { afterNextRender, ElementRef, inject, Injector } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

/**
 * Remembers a tab's scroll position, since tabs share the page's. The returned function restores
 * it.
 */
export function scrollMemory() {
  const injector = inject(Injector);
  const content = inject(IonContent);
  const tab = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let position = 0;
  let scroller: HTMLElement | undefined;

  afterNextRender(async () => {
    const element = (scroller = await content.getScrollElement());
    // Scrolling while the tab is hidden belongs to another tab and must not overwrite the
    // position.
    const remember = () => tab.hidden || (position = element.scrollTop);
    element.addEventListener('scroll', remember, { passive: true });
  });
  return () => {
    // Taken now, because scroll events before the next render could still change the position.
    const top = position;
    afterNextRender({ write: () => scroller?.scrollTo({ top }) }, { injector });
  };
}
