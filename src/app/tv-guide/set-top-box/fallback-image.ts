/*
 * Shows the image at a URL and switches to an icon when there is no URL or the image reports an
 * error.
 */
import { Component, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** Shows an image, or an icon if it cannot be loaded. */
@Component({
  selector: 'guide-fallback-image',
  imports: [IonIcon],
  template: `
    @if (url() && !hasFailed()) {
      <img alt="" loading="lazy" [src]="url()" (error)="hasFailed.set(true)" />
    } @else {
      <ion-icon aria-hidden="true" [icon]="fallbackIcon()" />
    }
  `,
  styles: `
    :host {
      display: grid;
      overflow: hidden;
      place-items: center;
      border-radius: 16px;
      background: var(--surface-key);
    }
    img {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
    ion-icon {
      color: var(--text-quiet);
      font-size: 32px;
    }
  `,
})
export class FallbackImage {
  readonly url = input<string>();
  /** An icon imported from ionicons. */
  readonly fallbackIcon = input.required<string>();
  /**
   * Goes back to false whenever the URL changes. With a plain signal, one failed image would leave
   * the icon in place for all later URLs of the same component.
   */
  protected readonly hasFailed = linkedSignal({ source: this.url, computation: () => false });
}
