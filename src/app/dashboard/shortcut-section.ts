/*
 * Lays out projected tiles under a title and offers one add button at a time: in the heading when
 * there are tiles, or as a tile of its own when empty() is true. Both emit addTapped and leave the
 * action to the parent.
 */
import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { add } from '../ui/startup-icons';

/** Shortcuts of one kind under a heading; an empty section shows a tile that adds the first. */
@Component({
  selector: 'home-shortcut-section',
  imports: [IonIcon],
  template: `
    <div class="section-heading">
      <h2>{{ title() }}</h2>
      @if (!empty()) {
        <button type="button" [attr.aria-label]="addLabel()" (click)="addTapped.emit()">
          <ion-icon aria-hidden="true" [icon]="addIcon" />
        </button>
      }
    </div>
    <div class="tiles" [class]="grid()">
      <ng-content />
      @if (empty()) {
        <button
          type="button"
          class="tile"
          [attr.aria-label]="addLabel()"
          (click)="addTapped.emit()"
        >
          <ion-icon aria-hidden="true" [icon]="addIcon" />
        </button>
      }
    </div>
  `,
  styles: `
    h2 {
      margin: 0;
      font: inherit;
    }
    .section-heading button {
      display: grid;
      place-items: center;
      width: var(--touch);
      height: var(--touch);
      margin-inline-end: -8px;
      background: none;
      color: var(--text-quiet);
      font-size: 22px;
    }
    .tile {
      align-items: center;
      justify-content: center;
      min-height: var(--tile-height);
      font-size: 26px;
      color: var(--text-quiet);
    }
  `,
})
export class ShortcutSection {
  readonly title = input('');
  /**
   * The buttons contain just an icon that is hidden from screen readers, so this text is their
   * whole accessible name; the default '' leaves them unnamed.
   */
  readonly addLabel = input('');
  /**
   * Set by the parent, as the section does not inspect the projected content.
   */
  readonly empty = input(false);
  /** Additional CSS classes of the tile grid. */
  readonly grid = input('');
  readonly addTapped = output();

  protected readonly addIcon = add;
}
