/*
 * Draws a rounded button with a count and a name, and swaps the count for a spinner while busy. It
 * holds no state and has no output: the inputs decide what is drawn, and a click on the inner
 * button bubbles to the host element, where the parent can listen for it.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { bulbOutline } from './startup-icons';

/** Button that runs a scene: number of appliances and name. */
@Component({
  selector: 'ui-scene-pill',
  imports: [IonIcon, IonSpinner],
  template: `
    <button type="button" class="scene" [attr.aria-busy]="busy()">
      <span class="count">
        @if (busy()) {
          <ion-spinner name="dots" />
        } @else {
          <ion-icon aria-hidden="true" [icon]="bulb" /> {{ applianceCount() }}
        }
      </span>
      <span class="name">{{ name() }}</span>
    </button>
  `,
  styles: `
    :host {
      display: grid;
    }
    button {
      display: flex;
      align-items: center;
      gap: 10px;
      min-height: 60px;
      padding: 8px;
      padding-inline-end: 12px;
      border-radius: 30px;
      background: var(--item-bg);
      color: var(--text);
      text-align: start;

      &:active {
        background: var(--surface-pressed);
      }
    }
    .count {
      display: flex;
      flex: none;
      align-items: center;
      justify-content: center;
      gap: 3px;
      min-width: 52px;
      height: 44px;
      border-radius: var(--radius-round);
      background: var(--body-bg);
      color: var(--text-quiet);
      font: var(--type-small);
    }
    ion-icon {
      font-size: 17px;
    }
    .name {
      display: -webkit-box;
      overflow: hidden;
      min-width: 0;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
      font: var(--type-label);
      overflow-wrap: anywhere;
    }
  `,
})
export class ScenePill {
  readonly name = input('');
  /**
   * Shown as it is, so 0 appears as "0" beside the icon.
   */
  readonly applianceCount = input(0);
  /**
   * Replaces icon and number and sets `aria-busy`. The button is not disabled by it, so clicks
   * still reach the parent.
   */
  readonly busy = input(false);

  /**
   * A template can reach only members of its class, not imports.
   */
  protected readonly bulb = bulbOutline;
}
