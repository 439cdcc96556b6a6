import { afterRenderEffect, computed, Directive, ElementRef, inject, input } from '@angular/core';

const harmless = ['color', 'font-style', 'font-weight', 'text-align', 'text-decoration-line'];
/** An attribute of no use that Angular lets pass. */
const carrier = 'axis';

/**
 * Shows markup from outside. Angular takes out all that is active in it, and every style with that:
 * the harmless ones are put back.
 */
@Directive({ selector: '[supportMarkup]', host: { '[innerHTML]': 'carrying()' } })
export class OutsideMarkup {
  readonly supportMarkup = input.required<string>();

  protected readonly carrying = computed(() => {
    const { body } = new DOMParser().parseFromString(this.supportMarkup(), 'text/html');
    for (const element of body.querySelectorAll('[style]'))
      element.setAttribute(carrier, element.getAttribute('style')!);
    return body.innerHTML;
  });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      this.carrying();
      for (const element of host.querySelectorAll<HTMLElement>(`[${carrier}]`)) {
        const given = document.createElement('i').style;
        given.cssText = element.getAttribute(carrier)!;
        element.removeAttribute(carrier);
        for (const name of harmless) element.style.setProperty(name, given.getPropertyValue(name));
        // Most is written for a white page.
        element.style.setProperty('color', `oklch(from ${given.color} max(l, 0.65) c h)`);
      }
    });
  }
}
