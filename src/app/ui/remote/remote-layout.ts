/*
 * Draws a remote from rows of plain data. The template tells rows and cells apart by the
 * properties they carry: it looks for a pad, a heading or a pinned key before it takes a row for
 * an array of cells, and for a rocker or a number before it takes a cell for keys or labels.
 * Whatever has a press function becomes a button whose uiKey directive handles taps and holding;
 * other items are drawn as signs that cannot be tapped. The component keeps no state besides its
 * inputs. Callers can build a grid with arrangeInRows: 7 cells at 3 per row give three rows, the
 * last with two fillers.
 */
import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DirectionPadKeys, DirectionPad } from './direction-pad';
import { KeyAppearance } from './key-appearances';
import { KeyLabel, RemoteKey, RemoteKeyButton } from './remote-key';

/** Two joined keys with a label between them. */
export interface Rocker {
  /**
   * The template recognises a rocker by this property, so no other kind of cell may have it. This
   * key is drawn first and therefore on top, except in a wide layout, where a rocker alone in its
   * row is reversed and has it on the right.
   */
  increase: RemoteKey;
  /**
   * Only an appearance: it is drawn as a sign between the two buttons and does not react to taps.
   */
  centreLabel: KeyAppearance;
  /**
   * Drawn last, at the bottom, or on the left where the rocker lies on its side. Like the other
   * key it has its own uiKey, so each half can be disabled or repeat independently.
   */
  decrease: RemoteKey;
}

/** A large number and what it counts. */
export interface NumberDisplay extends KeyAppearance {
  /**
   * Its presence, not its value, selects the large display, so 0 is shown like any other number.
   * The cell has the role of a status, which lets screen readers announce a change.
   */
  number: number;
}

/** A key, a label, a rocker, a number, or keys one above another. */
export type RemoteCell = RemoteKey | KeyAppearance | Rocker | NumberDisplay | RemoteKey[];

/** Cells side by side, a heading, a key that stays at the top while scrolling, or a direction pad. */
export type RemoteRow =
  | RemoteCell[]
  | { heading: string }
  | { pinned: RemoteKey }
  | { pad: DirectionPadKeys; separateKeys?: boolean };

/** Arranges cells in rows of equal length; the last row is filled up with empty cells. */
export const arrangeInRows = (perRow: number, cells: RemoteCell[]): RemoteCell[][] =>
  Array.from({ length: Math.ceil(cells.length / perRow) }, (_, row) =>
    Array.from({ length: perRow }, (_, at) => cells[row * perRow + at] ?? { label: '' }),
  );

/** The keys of a remote, row by row. With `wide` they fill the width. */
@Component({
  selector: 'ui-remote-layout',
  imports: [DirectionPad, KeyLabel, RemoteKeyButton, TranslatePipe],
  host: { '[class.wide]': 'wide()' },
  template: `
    @for (row of rows(); track $index) {
      @if ('pad' in row) {
        <ui-direction-pad [keys]="row.pad" [separateKeys]="!!row.separateKeys" />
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
            @if ('increase' in cell) {
              <div class="cell rocker">
                <button [uiKey]="cell.increase">
                  <ui-key-label [appearance]="cell.increase" />
                </button>
                <span class="sign"><ui-key-label [appearance]="cell.centreLabel" /></span>
                <button [uiKey]="cell.decrease">
                  <ui-key-label [appearance]="cell.decrease" />
                </button>
              </div>
            } @else if ('number' in cell) {
              <div class="cell number" role="status">
                <b>{{ cell.number }}</b>
                <span><ui-key-label [appearance]="cell" /> {{ cell.label | translate }}</span>
              </div>
            } @else {
              <div class="cell">
                @for (item of stackedKeys(cell); track $index) {
                  @if ('press' in item) {
                    <button class="key" [uiKey]="item">
                      <ui-key-label [appearance]="item" />
                      @if (item.showLabel && row.length === 1) {
                        <span>{{ item.shortLabel ?? item.label | translate: item.values }}</span>
                      }
                    </button>
                    @if (item.showLabel && row.length > 1) {
                      <small aria-hidden="true">{{
                        item.shortLabel ?? item.label | translate: item.values
                      }}</small>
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
    /* Keys keep their places in right-to-left languages. */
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
    /* Without a rocker in the row there is no height to fill. */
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
    /* Marks keys that have been tested. */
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
    .number {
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
    /* Opaque, so that nobody taps a key that is scrolled below it. */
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
    /* Alone in its row it is horizontal, with "less" on the left. */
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

    /* In landscape two rows stand side by side, and several beside the direction pad. */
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
  /**
   * Rows and cells are tracked by index, so a new array reuses the elements at the same places as
   * long as the kind of row and cell stays the same. A button then keeps the focus and merely
   * receives another key. The length of a row matters too: a key alone in its row shows its label
   * beside the icon, within the button, while keys with neighbours have it below.
   */
  readonly rows = input.required<RemoteRow[]>();
  /**
   * Sets the class that stretches keys to the width of their cells, with a minimum height of 72 px
   * instead of 76 px. It also lays a rocker that is alone in its row on its side, and keeps the
   * rows in one column in landscape.
   */
  readonly wide = input(false);
  /**
   * Gives the template one list to loop over: a single key or label becomes a list of one, and an
   * array is passed on unchanged with its first key on top. Rockers and numbers are excluded from
   * the type because earlier branches of the template have dealt with them.
   */
  protected stackedKeys = (
    cell: Exclude<RemoteCell, Rocker | NumberDisplay>,
  ): (RemoteKey | KeyAppearance)[] => (Array.isArray(cell) ? cell : [cell]);
}
