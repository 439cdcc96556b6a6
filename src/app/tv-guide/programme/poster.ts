import { Component, computed, input, linkedSignal } from '@angular/core';
import { Programme } from '../../core/model/guide';
import { getPosterUrls } from './posters';

/** A programme's picture; what cannot be loaded gives way to another, and at last to a television without a picture. */
@Component({
  selector: 'guide-poster',
  host: { '[class.second]': 'urlIndex() > 0' },
  template: `
    <img alt="" loading="lazy" [src]="urls()[urlIndex()]" (error)="urlIndex.set(urlIndex() + 1)" />
  `,
  styles: `
    :host {
      display: block;
      overflow: hidden;
      background: var(--item-bg);
    }
    img {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
  `,
})
export class Poster {
  readonly programme = input.required<Programme | undefined>();
  /** The picture to begin with, where it is not that of a card. */
  readonly preferredUrl = input<string>();
  protected readonly urls = computed(() => getPosterUrls(this.programme(), this.preferredUrl()));
  protected readonly urlIndex = linkedSignal({ source: this.urls, computation: () => 0 });
}
