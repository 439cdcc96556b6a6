import { Component, input } from '@angular/core';

/** Content of a setup page: illustration, heading, explanation, and projected controls. */
@Component({
  selector: 'ui-setup-view',
  template: `
    @if (illustration(); as name) {
      <img class="drawing" [src]="'assets/img/setup/' + name + '.svg'" alt="" />
    }
    <ng-content select="[drawing]" />
    <div role="status">
      <h2>{{ heading() }}</h2>
      @if (text(); as text) {
        <p>{{ text }}</p>
      }
      @if (errorCode(); as code) {
        <p>({{ code }})</p>
      }
    </div>
    <ng-content />
  `,
  styles: `
    :host {
      display: block;
      padding-top: var(--space-8);
      text-align: center;
    }
    img {
      width: 280px;
    }
    h2 {
      margin: var(--space-6) 0 var(--space-1);
      font: var(--type-page);
      text-wrap: var(--heading-wrap, balance);
    }
    p {
      margin: 0 auto;
      max-width: 300px;
      color: var(--text-quiet);
      text-wrap: balance;
      overflow-wrap: anywhere;
    }
  `,
})
export class SetupView {
  /** Name of an image. An element with the attribute "drawing" can be projected instead. */
  readonly illustration = input<'done' | 'failed' | 'find' | 'join' | 'lock-failed'>();
  readonly heading = input('');
  readonly text = input<string>();
  /** Error code. */
  readonly errorCode = input<string>();
}
