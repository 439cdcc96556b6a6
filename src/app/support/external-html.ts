import { afterRenderEffect, computed, Directive, ElementRef, inject, input } from '@angular/core';

const safeStyles = ['color', 'font-style', 'font-weight', 'text-align', 'text-decoration-line'];
/** An attribute of no use that Angular lets pass. */
const styleAttribute = 'axis';

/**
 * Shows markup from outside. Angular takes out all that is active in it, and every style with that:
 * the harmless ones are put back.
 */
@Directive({ selector: '[supportMarkup]', host: { '[innerHTML]': 'preparedHtml()' } })
export class ExternalHtml {
  readonly supportMarkup = input.required<string>();

  protected readonly preparedHtml = computed(() => {
    const { body } = new DOMParser().parseFromString(this.supportMarkup(), 'text/html');
    for (const element of body.querySelectorAll('[style]'))
      element.setAttribute(styleAttribute, element.getAttribute('style')!);
    return body.innerHTML;
  });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      this.preparedHtml();
      for (const element of host.querySelectorAll<HTMLElement>(`[${styleAttribute}]`)) {
        const given = document.createElement('i').style;
        given.cssText = element.getAttribute(styleAttribute)!;
        element.removeAttribute(styleAttribute);
        for (const name of safeStyles)
          element.style.setProperty(name, given.getPropertyValue(name));
        // Most is written for a white page.
        element.style.setProperty('color', `oklch(from ${given.color} max(l, 0.65) c h)`);
      }
    });
  }
}
