import { Component, computed, input, linkedSignal } from '@angular/core';
import { Programme } from '../../core/model/guide';
import { getPosterUrls } from './posters';

/** A programme's picture. If it fails to load, the next one is tried, and at last a placeholder. */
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
  /** The first picture to try, if it is not the one for cards. */
  readonly preferredUrl = input<string>();
  protected readonly urls = computed(() => getPosterUrls(this.programme(), this.preferredUrl()));
  protected readonly urlIndex = linkedSignal({ source: this.urls, computation: () => 0 });
}
