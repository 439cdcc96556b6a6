import { Directive, ElementRef, inject, Input, input } from '@angular/core';

const styles = `<style>
  :host {
    /* Over Ionic's rule for all elements. */
    box-sizing: content-box !important;
    display: inline-block;
    width: 1em;
    height: 1em;
    contain: layout style;
    fill: currentColor;
  }
  svg {
    display: block;
    width: 100%;
    height: 100%;
    stroke: currentColor;
  }
  .ionicon-fill-none {
    fill: none;
  }
  .ionicon-stroke-width {
    stroke-width: var(--ionicon-stroke-width, 32px);
  }
  /* Ionic writes it either way. */
  :host(:is([flip-rtl], [fliprtl]):dir(rtl)) {
    transform: scaleX(-1);
  }
</style>`;

/**
 * The element `ion-icon` of our screens and of Ionic's controls. Theirs brings a second framework along and
 * searches each drawing for scripts; here they all come with the application, and never from outside.
 */
class IconElement extends HTMLElement {
  private svg = '';
  private readonly root = this.attachShadow({ mode: 'open' });

  connectedCallback() {
    if (!this.role) this.role = 'img';
  }

  get icon() {
    return this.svg;
  }
  /** A drawing of ionicons: a data address that holds the text of its svg. */
  set icon(drawing: string | undefined) {
    if (drawing === this.svg) return;
    this.svg = drawing ?? '';
    this.root.innerHTML = styles + this.svg.slice(this.svg.indexOf('<svg'));
  }
}

// Before any of Ionic's controls defines its own.
if (!customElements.get('ion-icon')) customElements.define('ion-icon', IconElement);

@Directive({ selector: 'ion-icon', host: { '[attr.flip-rtl]': "flipRtl() ? '' : null" } })
export class IonIcon {
  private readonly element = inject<ElementRef<IconElement>>(ElementRef).nativeElement;

  @Input() set icon(drawing: string | undefined) {
    this.element.icon = drawing;
  }
  /** It points the other way where people read from right to left. */
  readonly flipRtl = input(false);
}
