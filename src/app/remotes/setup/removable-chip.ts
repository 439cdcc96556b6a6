import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { close } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';

const swipePx = 30;

/** What was chosen, cut to its place; a tap takes it away, a swipe tells it in full. */
@Component({
  selector: 'remotes-removable-chip',
  imports: [IonIcon, TranslatePipe],
  template: `
    <button
      type="button"
      [attr.aria-label]="'Chosen.remove' | translate: { name: name() }"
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
  private wasSwiped = false;
  private readonly say = inject(Say);

  protected detectSwipe({ clientX }: PointerEvent) {
    this.wasSwiped = Math.abs(clientX - this.pointerStartX) > swipePx;
    if (this.wasSwiped) this.say.toast(this.name());
  }

  /** With a mouse, a swipe ends in a click. */
  protected removeUnlessSwiped({ detail }: MouseEvent) {
    if (detail === 0 || !this.wasSwiped) this.remove.emit();
  }
}
