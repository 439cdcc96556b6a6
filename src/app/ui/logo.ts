/*
 * Draws four rounded squares on a tile, the upper right one in a fill of its own. The drawing and
 * the gap are sized in em, so the host's font size scales them together with the name: at 34 px
 * the drawing is about 52 px wide.
 */
import { Component, input } from '@angular/core';
import { brandNames } from '../core/brand/environment';

/** The brand's logo, with `showName` beside the brand's name. */
@Component({
  selector: 'ui-logo',
  template: `
    <svg viewBox="0 0 52 52" role="img" [attr.aria-label]="name">
      <rect class="tile" width="52" height="52" rx="15" />
      <rect x="12.5" y="12.5" width="12.2" height="12.2" rx="3" />
      <rect x="12.5" y="27.3" width="12.2" height="12.2" rx="3" />
      <rect x="27.3" y="27.3" width="12.2" height="12.2" rx="3" />
      <rect class="lit" x="27.3" y="12.5" width="12.2" height="12.2" rx="3" />
    </svg>
    @if (showName()) {
      <span aria-hidden="true">{{ name }}</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 0.45em;
      font: 700 34px/1.2 var(--font);
      letter-spacing: -0.03em;
    }
    svg {
      flex: none;
      width: 1.53em;
      fill: var(--body-bg);
    }
    .tile {
      fill: var(--action);
    }
    .lit {
      fill: var(--surface-lit);
    }
    span {
      min-width: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class Logo {
  /**
   * The written name is hidden from screen readers, which already get it from the drawing's label.
   */
  readonly showName = input(false);
  protected readonly name = brandNames().app;
}
