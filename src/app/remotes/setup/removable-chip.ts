/*
 * Shows a name on a button and tells a tap from a sideways drag. The x of the pointer is stored on
 * press and compared with the x on release, and the click that follows emits `remove` unless a
 * drag was found. This relies on the browser's order of pointerdown, pointerup and click.
 */
import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { close } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';

/**
 * Only a longer way counts as a swipe: from x 100 to 130 is still a tap, to 131 or 69 a swipe.
 */
const minSwipePx = 30;

/** A truncated chip: tap removes it, swipe shows the full text. */
@Component({
  selector: 'remotes-removable-chip',
  imports: [IonIcon, TranslatePipe],
  template: `
    <button
      type="button"
      [attr.aria-label]="'RemovableChip.remove' | translate: { name: name() }"
      (pointerdown)="pointerStartX = $event.clientX"
      (click)="removeUnlessSwiped($event)"
      (pointerup)="detectSwipe($event)"
    >
      <span>{{ name() }}</span>
      <ion-icon aria-hidden="true" [icon]="close" />
    </button>
  `,
  styles: `
    :host {
      max-width: 60%;
    }
    button {
      display: flex;
      align-items: center;
      gap: var(--space-2);
      max-width: 100%;
      min-height: var(--touch);
      padding: 0 14px;
      border: 2px solid var(--surface-pressed);
      border-radius: var(--radius-round);
      background: none;
      color: var(--text);
      font: var(--type-label);
      touch-action: pan-y;
    }
    span {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    ion-icon {
      flex: none;
      font-size: 18px;
    }
  `,
})
export class RemovableChip {
  readonly name = input('');
  readonly remove = output();
  protected readonly close = close;
  protected pointerStartX = 0;
  /**
   * Set anew at each pointerup, so a tap clears what an earlier swipe left.
   */
  private wasSwiped = false;
  private readonly say = inject(Say);

  protected detectSwipe({ clientX }: PointerEvent) {
    this.wasSwiped = Math.abs(clientX - this.pointerStartX) > minSwipePx;
    if (this.wasSwiped) this.say.toast(this.name());
  }

  /** With a mouse, a swipe also ends in a click; clicks by keyboard have `detail` 0. */
  protected removeUnlessSwiped({ detail }: MouseEvent) {
    // The flag may still be true from a swipe that no click followed, so a click by keyboard must
    // not depend on it.
    if (detail === 0 || !this.wasSwiped) this.remove.emit();
  }
}
