/*
 * Lays out the arrow keys of a remote around a centre key, with optional keys in the corners.
 * `createDirectionPadKeys` builds the arrows from a remote and takes the centre key as given; the
 * component then binds each key twice, to the button and to the label drawn on it. The disc and
 * the separate buttons are the same elements in the same order, and only the styles tell them
 * apart.
 */
import { Component, input } from '@angular/core';
import { KeyLabel, KeyProvider, createKey, RemoteKey, RemoteKeyButton } from './remote-key';

/** `corners` are up to four more keys, row by row from the top left. */
export interface DirectionPadKeys {
  /**
   * In the disc each arrow's button spans the whole square and is clipped to a triangle that ends
   * in the middle. Clipped parts take no clicks, so the four do not cover each other. The padding
   * of 66% pushes the symbol out to the rim.
   */
  up: RemoteKey;
  left: RemoteKey;
  /**
   * Its button comes last in the template, so in the disc it lies above the arrows' inner tips.
   * The inset of 30% on each side leaves it 40% of the width, about 93px of a 232px disc.
   */
  centre: RemoteKey;
  right: RemoteKey;
  down: RemoteKey;
  /**
   * Odd keys go to the left and even ones to the right, and from the third on they align to the
   * bottom: the four are top left, top right, bottom left, bottom right. With three, the bottom
   * right stays empty. `createDirectionPadKeys` does not set them, so callers add them to its
   * result.
   */
  corners?: RemoteKey[];
}

/** The arrow keys of a remote around `centre`; `includeMissing` adds those that the remote lacks. */
export const createDirectionPadKeys = (
  remote: KeyProvider,
  centre: RemoteKey,
  includeMissing = false,
): DirectionPadKeys => ({
  up: createKey(remote, 'UP', { includeMissing }),
  left: createKey(remote, 'LEFT', { includeMissing }),
  centre,
  right: createKey(remote, 'RIGHT', { includeMissing }),
  down: createKey(remote, 'DOWN', { includeMissing }),
});

/** Four arrows around a key, as one disc or with `separateKeys` as single buttons. */
@Component({
  selector: 'ui-direction-pad',
  imports: [KeyLabel, RemoteKeyButton],
  host: { '[class.apart]': 'separateKeys()' },
  template: `
    @let pad = keys();
    <div class="pad">
      <button class="up" [uiKey]="pad.up"><ui-key-label [appearance]="pad.up" /></button>
      <button class="left" [uiKey]="pad.left"><ui-key-label [appearance]="pad.left" /></button>
      <button class="right" [uiKey]="pad.right"><ui-key-label [appearance]="pad.right" /></button>
      <button class="down" [uiKey]="pad.down"><ui-key-label [appearance]="pad.down" /></button>
      <button class="centre" [uiKey]="pad.centre">
        <ui-key-label [appearance]="pad.centre" />
      </button>
    </div>
    @for (key of pad.corners; track $index) {
      <button class="corner" [uiKey]="key"><ui-key-label [appearance]="key" /></button>
    }
  `,
  styles: `
    /* Left stays left in right-to-left languages. */
    :host {
      position: relative;
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto minmax(0, 1fr);
      direction: ltr;
    }
    .pad {
      --size: min(232px, 100vw - 152px);
      position: relative;
      grid-area: 1 / 2 / 3;
      width: var(--size);
      height: var(--size);
      overflow: hidden;
      border-radius: 50%;
      background: var(--surface-key);
    }
    button {
      display: grid;
      place-items: center;
      padding: 0;
      background: none;
      color: var(--text);
      font-size: 26px;

      &:disabled {
        color: #5f5f5f;
      }
    }
    /* Each arrow covers a quarter of the disc. */
    .pad > button {
      position: absolute;
      inset: 0;

      &:active {
        background: var(--surface-pressed);
      }
    }
    .up {
      clip-path: polygon(0 0, 100% 0, 50% 50%);
      padding-bottom: 66%;
    }
    .down {
      clip-path: polygon(0 100%, 100% 100%, 50% 50%);
      padding-top: 66%;
    }
    .left {
      clip-path: polygon(0 0, 0 100%, 50% 50%);
      padding-right: 66%;
    }
    .right {
      clip-path: polygon(100% 0, 100% 100%, 50% 50%);
      padding-left: 66%;
    }
    .pad > .centre {
      inset: 30%;
      border-radius: 50%;
      background: var(--body-bg);
      font: var(--type-page);
    }
    /* A long label widens the key towards the disc, where there is room. */
    .corner {
      width: min-content;
      min-width: 60px;
      height: 60px;
      padding: 0 4px;
      border-radius: 30px;
      background: var(--surface-key);
      font: var(--type-label);

      &:nth-of-type(odd) {
        justify-self: start;
      }
      &:nth-of-type(even) {
        grid-column: 3;
        justify-self: end;
      }
      &:nth-of-type(n + 3) {
        align-self: end;
      }
    }

    :host(.apart) .pad {
      display: grid;
      grid-template: repeat(3, 72px) / repeat(3, 72px);
      gap: 8px 28px;
      width: auto;
      height: auto;
      border-radius: 0;
      background: none;

      > button {
        position: static;
        padding: 0;
        border-radius: 50%;
        background: var(--surface-key);
        clip-path: none;
      }
      > .up {
        grid-area: 1 / 2;
      }
      > .left {
        grid-area: 2 / 1;
      }
      > .centre {
        grid-area: 2 / 2;
        background: var(--surface-pressed);
      }
      > .right {
        grid-area: 2 / 3;
      }
      > .down {
        grid-area: 3 / 2;
      }
    }
  `,
})
export class DirectionPad {
  /**
   * The disc's size follows the screen, not the keys: 360px of width give 360 - 152 = 208px, and
   * from 384px on it stays at 232px.
   */
  readonly keys = input.required<DirectionPadKeys>();
  /**
   * Only sets the class `apart` on the host, which turns the disc into a grid of three by three
   * cells and removes the clipping. Corner keys are still drawn if there are any.
   */
  readonly separateKeys = input(false);
}
