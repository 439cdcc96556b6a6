/*
 * Keeps one piece of state, whether the menu is open, and emits the chosen kind without creating
 * anything itself. The menu closes by a choice, by the floating button or by a click elsewhere in
 * the document.
 */
import { Component, ElementRef, inject, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { add, close } from 'ionicons/icons';
import { FloatingButton } from '../ui/floating-button';
import type { SceneKind } from './create-scene.page';

/** Floating button that opens a menu: add a routine or a scene. */
@Component({
  selector: 'scenes-add-menu',
  imports: [FloatingButton, TranslatePipe],
  host: { '(document:click)': 'closeOnClickOutside($event)' },
  template: `
    @if (isOpen()) {
      <div role="group" [attr.aria-label]="'common.add' | translate">
        <button type="button" (click)="choose('Routine')">
          {{ 'ScenesPage.routine' | translate }}
        </button>
        <button type="button" (click)="choose('Scene')">
          {{ 'ScenesPage.scene' | translate }}
        </button>
      </div>
    }
    <ui-floating-button
      [icon]="isOpen() ? icons.close : icons.add"
      [label]="(isOpen() ? 'common.close' : 'common.add') | translate"
      (click)="isOpen.set(!isOpen())"
    />
  `,
  styles: `
    :host {
      position: absolute;
      inset-block-end: 0;
      inset-inline-end: 0;
    }
    div {
      display: grid;
      gap: var(--space-2);
      margin: 0 var(--space-4) 84px;
    }
    button {
      min-height: 48px;
      padding: 0 20px;
      border-radius: var(--radius-round);
      background: var(--surface-pressed);
      font: var(--type-label);
      color: var(--text);
    }
  `,
})
export class AddMenu {
  readonly chosen = output<SceneKind>();
  protected readonly isOpen = signal(false);
  protected readonly icons = { add, close };
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * Clicks inside this component are ignored, otherwise the click that opens the menu would reach
   * the document and close it again. If a chosen button has already left the page by then, it
   * counts as outside, which merely closes a closed menu.
   */
  protected closeOnClickOutside({ target }: Event) {
    if (!this.element.contains(target as Node)) this.isOpen.set(false);
  }

  protected choose(kind: SceneKind) {
    // Closes first, because emit runs the owner's handler at once and that may navigate away.
    this.isOpen.set(false);
    this.chosen.emit(kind);
  }
}
