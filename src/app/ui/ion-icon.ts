import { Directive, ElementRef, inject, Input, input } from '@angular/core';

const styles = `<style>
  :host {
    /* Overrides Ionic's rule for all elements. */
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
  /* Ionic's components use either spelling. */
  :host(:is([flip-rtl], [fliprtl]):dir(rtl)) {
    transform: scaleX(-1);
  }
</style>`;

/**
 * Replaces Ionic's `ion-icon`, also inside Ionic's components: that one loads a second framework to
 * fetch icons by name. This one draws imported icons only.
 */
class IconElement extends HTMLElement {
  private dataUrl = '';
  private readonly root = this.attachShadow({ mode: 'open' });

  connectedCallback() {
    if (!this.role) this.role = 'img';
  }

  get icon() {
    return this.dataUrl;
  }
  /** An icon from ionicons: a data URL with the SVG as text. */
  set icon(dataUrl: string | undefined) {
    if (dataUrl === this.dataUrl) return;
    this.dataUrl = dataUrl ?? '';
    this.root.innerHTML = styles + this.dataUrl.slice(this.dataUrl.indexOf('<svg'));
  }
}

// Runs before Ionic's components can define theirs.
if (!customElements.get('ion-icon')) customElements.define('ion-icon', IconElement);

/** Takes icons as imported: `[icon]="add"` with `import { add } from 'ionicons/icons'`. */
@Directive({ selector: 'ion-icon', host: { '[attr.flip-rtl]': "flipRtl() ? '' : null" } })
export class IonIcon {
  private readonly element = inject<ElementRef<IconElement>>(ElementRef).nativeElement;

  @Input() set icon(dataUrl: string | undefined) {
    this.element.icon = dataUrl;
  }
  /** Mirrors the icon in right-to-left languages. */
  readonly flipRtl = input(false);
}
