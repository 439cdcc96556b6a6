/*
 * Draws a grid of named tiles and reports taps, without keeping any state of its own. The parent
 * owns the items and the edit mode: it answers `editToggled` by changing `editing`, and
 * `removeTapped` by passing a list without the item. Until it does, the grid looks the same as
 * before. The picture in each tile comes from the parent's template, which is rendered once per
 * item.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, input, output, TemplateRef } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { add, pencil, remove } from 'ionicons/icons';

/**
 * Small tiles with a picture (the projected template) and a name. In edit mode they can be removed,
 * unless `isFixed`, and renamed if `hasEditButtons`.
 */
@Component({
  selector: 'ui-edit-grid',
  imports: [IonButton, IonIcon, NgTemplateOutlet, TranslatePipe],
  template: `
    <div class="section-heading">
      <h2>{{ title() }}</h2>
      <ion-button fill="clear" [disabled]="busy()" (click)="editToggled.emit()">
        {{ (editing() ? 'common.save' : 'common.edit') | translate }}
      </ion-button>
    </div>
    <div class="grid" role="group" [attr.aria-label]="title()">
      @for (item of items(); track item) {
        <div class="cell" [class.wobbling]="editing() && !isFixed()(item)">
          <button type="button" class="face" (click)="itemTapped.emit(item)">
            <ng-container
              [ngTemplateOutlet]="picture()"
              [ngTemplateOutletContext]="{ $implicit: item }"
            />
            <span>{{ item.name }}</span>
          </button>
          @if (editing() && !isFixed()(item)) {
            <button
              type="button"
              class="badge"
              [attr.aria-label]="'EditGrid.delete' | translate: { name: item.name }"
              (click)="removeTapped.emit(item)"
            >
              <ion-icon aria-hidden="true" [icon]="icons.remove" />
            </button>
            @if (hasEditButtons()) {
              <button
                type="button"
                class="badge pencil"
                [attr.aria-label]="'EditGrid.edit' | translate: { name: item.name }"
                (click)="editTapped.emit(item)"
              >
                <ion-icon aria-hidden="true" [icon]="icons.pencil" />
              </button>
            }
          }
        </div>
      }
      @if (addLabel(); as label) {
        <button
          type="button"
          class="face add"
          [attr.aria-label]="label"
          [disabled]="editing()"
          (click)="addTapped.emit()"
        >
          <ion-icon aria-hidden="true" [icon]="icons.add" />
        </button>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    .grid {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(max(var(--cell, 76px), 4.6em), 1fr));
      gap: var(--gap-tiles);
    }
    .cell {
      position: relative;
      display: grid;
    }
    .face {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: var(--space-2);
      min-width: 0;
      min-height: 80px;
      padding: var(--space-2) var(--space-1);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
      font: var(--type-small);
      color: var(--text);
      transition: scale var(--time-press) var(--ease);

      &:active {
        scale: 1.06;
      }
    }
    span {
      display: -webkit-box;
      max-width: 100%;
      overflow: hidden;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    .add {
      font-size: 26px;
      color: var(--text-quiet);

      &:disabled {
        opacity: 0.4;
      }
    }
    /* The icon sits on the corner; its touch area ends half-way to the next tile. */
    .badge {
      --out: calc(var(--gap-tiles) / -2);
      position: absolute;
      top: var(--out);
      inset-inline-end: var(--out);
      display: grid;
      place-items: start end;
      width: var(--touch);
      height: var(--touch);
      padding: 0;
      background: none;

      ion-icon {
        padding: 4px;
        border: 2px solid var(--body-bg);
        border-radius: 50%;
        background: var(--text);
        color: var(--body-bg);
        font-size: 14px;
      }
      &.pencil {
        inset-inline: var(--out) auto;
        justify-items: start;
      }
    }
    .wobbling {
      animation: wobble 0.3s ease-in-out infinite alternate;

      &:nth-child(even) {
        animation-delay: -0.15s;
      }
    }
    @keyframes wobble {
      from {
        rotate: -1.2deg;
      }
      to {
        rotate: 1.2deg;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      .wobbling {
        animation: none;
      }
    }
  `,
})
export class EditGrid<Item extends { name: string }> {
  /**
   * Also names the group of tiles for screen readers.
   */
  readonly title = input('');
  /**
   * Tiles are tracked by object identity. An item that is replaced by a copy gets a new tile, so
   * its wobble starts afresh, while an object that stays in the list keeps its tile even when it
   * moves. The same object should not be listed twice.
   */
  readonly items = input<readonly Item[]>([]);
  /**
   * Turns the heading's button into "Save", lets the tiles that are not fixed wobble and show
   * their badges, and disables the tile for adding.
   */
  readonly editing = input(false);
  /** Changes are being saved. */
  readonly busy = input(false);
  /**
   * Holds a function, hence the double call in the template: the first reads the input, the second
   * asks about one item. It is asked more than once per item whenever the grid is checked while
   * editing, so it should be quick and free of side effects. By default no item is fixed.
   */
  readonly isFixed = input<(item: Item) => boolean>(() => false);
  /**
   * Has an effect only in edit mode, and not on fixed items, as the pencil is drawn inside the
   * same condition as the delete badge.
   */
  readonly hasEditButtons = input(false);
  /** Label of the tile that adds an item; without it there is none. */
  readonly addLabel = input('');

  /** "Edit" or "Save" was tapped. */
  readonly editToggled = output();
  /**
   * Fires in edit mode too, and for fixed items, since the face of a tile is never disabled. The
   * parent decides what a tap means while `editing` is set.
   */
  readonly itemTapped = output<Item>();
  /**
   * A request only: the tile stays until the item is gone from `items`.
   */
  readonly removeTapped = output<Item>();
  readonly editTapped = output<Item>();
  /**
   * Cannot fire in edit mode, when its tile is disabled.
   */
  readonly addTapped = output();

  /**
   * The first template projected into the grid. It receives the item as its implicit context, so a
   * plain `let-item` gets it. The query is required: reading it with no template there throws an
   * error.
   */
  protected readonly picture = contentChild.required<TemplateRef<{ $implicit: Item }>>(TemplateRef);
  protected readonly icons = { add, pencil, remove };
}
