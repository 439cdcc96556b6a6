import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DirectionPadKeys, DirectionPad } from './direction-pad';
import { KeyAppearance } from './key-appearances';
import { KeyLabel, RemoteKey, RemoteKeyButton } from './remote-key';

/** Two keys on one piece with a sign between them. */
export interface Rocker {
  more: RemoteKey;
  sign: KeyAppearance;
  less: RemoteKey;
}

/** A number that the remote shows, and what it counts. */
export interface NumberDisplay extends KeyAppearance {
  figure: number;
}

/** A key, a sign that does nothing, a rocker, a figure, or keys one above another. */
export type RemoteCell = RemoteKey | KeyAppearance | Rocker | NumberDisplay | RemoteKey[];

/**
 * What stands side by side, a heading, a key that stays in sight at the top, or a direction pad; `apart`
 * shows its arrows as keys of their own.
 */
export type RemoteRow =
  | RemoteCell[]
  | { heading: string }
  | { pinned: RemoteKey }
  | { pad: DirectionPadKeys; apart?: boolean };

/** So many cells a row, all of one width; the last row is filled up with nothing. */
export const arrangeInRows = (perRow: number, cells: RemoteCell[]): RemoteCell[][] =>
  Array.from({ length: Math.ceil(cells.length / perRow) }, (_, row) =>
    Array.from({ length: perRow }, (_, at) => cells[row * perRow + at] ?? { label: '' }),
  );

/** Draws the table of a remote's keys, row by row; `wide` keys fill their places. */
@Component({
  selector: 'ui-remote-layout',
  imports: [DirectionPad, KeyLabel, RemoteKeyButton, TranslatePipe],
  host: { '[class.wide]': 'wide()' },
  template: `
    @for (row of rows(); track $index) {
      @if ('pad' in row) {
        <ui-direction-pad [keys]="row.pad" [separateKeys]="!!row.apart" />
      } @else if ('heading' in row) {
        <h2>{{ row.heading | translate }}</h2>
      } @else if ('pinned' in row) {
        <div class="pinned">
          <button class="key" [uiKey]="row.pinned">
            <ui-key-label [appearance]="row.pinned" />
          </button>
        </div>
      } @else {
        <div class="row" [class.single]="row.length === 1">
          @for (cell of row; track $index) {
            @if ('more' in cell) {
              <div class="cell rocker">
                <button [uiKey]="cell.more"><ui-key-label [appearance]="cell.more" /></button>
                <span class="sign"><ui-key-label [appearance]="cell.sign" /></span>
                <button [uiKey]="cell.less"><ui-key-label [appearance]="cell.less" /></button>
              </div>
            } @else if ('figure' in cell) {
              <div class="cell figure" role="status">
                <b>{{ cell.figure }}</b>
                <span><ui-key-label [appearance]="cell" /> {{ cell.label | translate }}</span>
              </div>
            } @else {
              <div class="cell">
                @for (item of stackedKeys(cell); track $index) {
                  @if ('press' in item) {
                    <button class="key" [uiKey]="item">
                      <ui-key-label [appearance]="item" />
                      @if (item.showLabel && row.length === 1) {
                        <span>{{ item.label | translate: item.values }}</span>
                      }
                    </button>
                    @if (item.showLabel && row.length > 1) {
                      <small aria-hidden="true">{{ item.label | translate: item.values }}</small>
                    }
                  } @else {
                    <span class="sign"><ui-key-label [appearance]="item" /></span>
                  }
                }
              </div>
            }
          }
        </div>
      }
    }
  `,
  styles: `
    :host {
      --key: 76px;
      display: grid;
      gap: 14px;
      margin-top: 4px;
    }
    /* Keys have their places, whatever the script. */
    .row {
      direction: ltr;
      display: grid;
      grid-auto-columns: minmax(0, 1fr);
      grid-auto-flow: column;
      gap: 10px;
    }
    .cell {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: space-between;
      gap: 8px;
    }
    /* Only beside a rocker there is height to fill. */
    .row:not(:has(.rocker)) .cell {
      justify-content: start;
    }
    button {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 12px;
      padding: 0;
      background: none;
      color: var(--text);
      font: var(--type-page);

      &:active {
        background: var(--surface-pressed);
      }
    }
    .key {
      width: var(--key);
      max-width: 100%;
      min-height: var(--key);
      border-radius: var(--radius-round);
      background: var(--surface-key);

      &:disabled {
        background: none;
        box-shadow: inset 0 0 0 2px var(--surface-key);
        color: var(--text-disabled);
      }
    }
    /* Whoever tries keys sees which are left. */
    .key[aria-pressed='true'] {
      box-shadow: inset 0 0 0 3px var(--good);
    }
    .rocker {
      justify-self: center;
      gap: 0;
      width: var(--key);
      min-height: 196px;
      overflow: hidden;
      border-radius: var(--radius-round);
      background: var(--surface-key);

      button {
        width: 100%;
        min-height: var(--key);
      }
    }
    .sign {
      display: grid;
      flex: 1;
      place-items: center;
      color: var(--text-quiet);
      font: var(--type-small);
    }
    .figure {
      justify-content: center;
      min-height: 168px;

      b {
        font: var(--type-display);
        font-size: 96px;
      }
      span {
        display: flex;
        align-items: center;
        gap: var(--space-2);
        color: var(--text-quiet);
        font: var(--type-label);
      }
    }
    h2 {
      margin: var(--space-3) 0 0;
      font: var(--type-heading);
    }
    /* What scrolls under it cannot be seen, and so not tapped by mistake. */
    .pinned {
      position: sticky;
      inset-block-start: 0;
      z-index: 1;
      display: grid;
      justify-items: end;
      padding: var(--space-1) 0;
      background: var(--body-bg);

      .key {
        min-height: 60px;
      }
    }
    small {
      font: var(--type-tiny);
      color: var(--text-quiet);
      text-align: center;
    }
    :host(.wide),
    .single {
      --key: 72px;

      .key {
        width: 100%;
        font: var(--type-label);
        font-size: 16px;
      }
    }
    /* Alone in its row it lies down, less on the left. */
    :host(.wide) .single .rocker {
      flex-direction: row-reverse;
      justify-self: stretch;
      width: auto;
      min-height: var(--key);

      button {
        flex: 2;
      }
    }
    :host(.wide) {
      gap: 12px;
      margin-top: 0;
    }
    ui-direction-pad {
      margin-top: 4px;
    }

    /* On a phone that is held sideways two rows stand side by side, and several beside the pad. */
    @media (max-height: 480px) and (min-width: 560px) {
      :host(:not(.wide)) {
        grid-template-columns: repeat(2, minmax(0, 1fr));
        align-items: start;
        column-gap: var(--space-8);
        direction: ltr;
      }
      :host-context([dir='rtl']) h2 {
        direction: rtl;
      }
      h2,
      .pinned {
        grid-column: 1 / -1;
      }
      ui-direction-pad {
        grid-row: span 3;
      }
    }
  `,
})
export class RemoteLayout {
  readonly rows = input.required<RemoteRow[]>();
  readonly wide = input(false);
  protected stackedKeys = (
    cell: Exclude<RemoteCell, Rocker | NumberDisplay>,
  ): (RemoteKey | KeyAppearance)[] => (Array.isArray(cell) ? cell : [cell]);
}
