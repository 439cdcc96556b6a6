import { afterRenderEffect, computed, Directive, ElementRef, inject, input } from '@angular/core';

const safeStyles = ['color', 'font-style', 'font-weight', 'text-align', 'text-decoration-line'];
/** An obsolete attribute that Angular's sanitizer keeps. */
const styleAttribute = 'axis';

/**
 * Shows external HTML. Angular's sanitizer removes scripts but also all styles; the safe ones are
 * restored.
 */
@Directive({ selector: '[supportHtml]', host: { '[innerHTML]': 'preparedHtml()' } })
export class ExternalHtml {
  readonly supportHtml = input.required<string>();

  protected readonly preparedHtml = computed(() => {
    const { body } = new DOMParser().parseFromString(this.supportHtml(), 'text/html');
    for (const element of body.querySelectorAll('[style]'))
      element.setAttribute(styleAttribute, element.getAttribute('style')!);
    return body.innerHTML;
  });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      this.preparedHtml();
      for (const element of host.querySelectorAll<HTMLElement>(`[${styleAttribute}]`)) {
        const styles = document.createElement('i').style;
        styles.cssText = element.getAttribute(styleAttribute)!;
        element.removeAttribute(styleAttribute);
        for (const name of safeStyles)
          element.style.setProperty(name, styles.getPropertyValue(name));
        // Lightens text colours that were chosen for a white page.
        element.style.setProperty('color', `oklch(from ${styles.color} max(l, 0.65) c h)`);
      }
    });
  }
}
