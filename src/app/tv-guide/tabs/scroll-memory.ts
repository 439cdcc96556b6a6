import { afterNextRender, ElementRef, inject, Injector } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

/**
 * The tabs of a page share its scrolling. This remembers how far it was while the calling tab was on
 * view; a call of the result goes there again as soon as the tab is drawn.
 */
export function scrollMemory() {
  const injector = inject(Injector);
  const content = inject(IonContent);
  const tab = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let position = 0;
  let scroller: HTMLElement | undefined;

  afterNextRender(async () => {
    const element = (scroller = await content.getScrollElement());
    const remember = () => tab.hidden || (position = element.scrollTop);
    element.addEventListener('scroll', remember, { passive: true });
  });
  return () => {
    const top = position;
    afterNextRender({ write: () => scroller?.scrollTo({ top }) }, { injector });
  };
}
