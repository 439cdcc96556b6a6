import { Component, DestroyRef, Directive, ElementRef, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { keyText } from '../../core/infrared/key-text';
import { onAppEvent } from '../../core/pages/on-app-event';
import { pressWhileHeld } from './press-while-held';
import { KeyAppearance, keyAppearances } from './key-appearances';

/** A key of a remote and what it does. */
export interface RemoteKey extends KeyAppearance {
  /** Returns false, or a promise of it, on failure. */
  press: () => unknown;
  /** Repeats while held. */
  repeatsWhileHeld?: boolean;
  /** Shows the label beside or below the icon. */
  showLabel?: boolean;
  /** The remote has no such key. */
  isMissing?: boolean;
  /** Marks a key that was already tested, or that shows the present state. */
  isHighlighted?: boolean;
}

/** The remote that sends the keys. */
export interface KeyProvider {
  has(key: string): boolean;
  press(key: string): unknown;
}

/**
 * Creates a key that sends the first of `names` that the remote has, with the appearance of the
 * first one. `includeMissing` shows it enabled even if the remote has none of them.
 */
export function createKey(
  remote: KeyProvider,
  names: string | string[],
  { includeMissing, ...more }: Partial<RemoteKey> & { includeMissing?: boolean } = {},
): RemoteKey {
  const candidates = [names].flat();
  const name = candidates.find((candidate) => remote.has(candidate));
  const appearance = keyAppearances[candidates[0]!] ?? keyText(candidates[0]!);
  const press = () => name && remote.press(name);
  return { ...appearance, isMissing: !name && !includeMissing, press, ...more };
}

/** The icon or text on a key. */
@Component({
  selector: 'ui-key-label',
  imports: [IonIcon, TranslatePipe],
  template: `
    @let key = appearance();
    @if (key.icon) {
      <ion-icon aria-hidden="true" [icon]="key.icon" />
    } @else if (key.glyph) {
      <i class="glyph" [style.--glyph]="key.glyph"></i>
    } @else {
      {{ key.shortLabel ?? key.label | translate: key.values }}
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-icon,
    .glyph {
      font-size: 24px;
    }
    /* "On" is drawn on a green disc, "off" in a red ring. */
    :host-context(.on) ion-icon {
      padding: 10px;
      border-radius: 50%;
      background: var(--good);
      color: var(--body-bg);
    }
    :host-context(.off) ion-icon {
      padding: 8px;
      border: 2px solid;
      border-radius: 50%;
      color: var(--danger);
    }
    /* A fixed size keeps them within their discs in large text. */
    :host-context(.on) ion-icon,
    :host-context(.off) ion-icon {
      width: 24px;
      height: 24px;
    }
    :host-context(:disabled) ion-icon {
      background: none;
      color: inherit;
    }
  `,
})
export class KeyLabel {
  readonly appearance = input.required<KeyAppearance>();
}

/** Makes a button a key of a remote: label, state, and repetition while held. */
@Directive({
  selector: 'button[uiKey]',
  host: {
    type: 'button',
    '[attr.aria-label]': 'say.translate(uiKey().label, uiKey().values)',
    '[attr.aria-pressed]': 'uiKey().isHighlighted',
    '[disabled]': 'uiKey().isMissing',
    '[class]': 'uiKey().power',
    '[style.touch-action]': 'uiKey().repeatsWhileHeld && "none"',
    '(pointerdown)': 'onPointerDown($event)',
    '(touchend)': 'onTouchEnd($event)',
    '(click)': 'onClick($event)',
    '(contextmenu)': '$event.preventDefault()',
  },
})
export class RemoteKeyButton {
  readonly uiKey = input.required<RemoteKey>();
  protected readonly say = inject(Say);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private stopRepeating = () => undefined as void;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stopRepeating());
    onAppEvent('__paused', () => this.stopRepeating());
  }

  protected onPointerDown(event: PointerEvent) {
    const { repeatsWhileHeld, isMissing } = this.uiKey();
    if (repeatsWhileHeld && !isMissing && event.button === 0)
      this.stopRepeating = pressWhileHeld(this.element, event, () => this.uiKey().press());
  }

  /** Prevents the click, which would close an alert that opened while the key was held. */
  protected onTouchEnd(event: TouchEvent) {
    if (this.uiKey().repeatsWhileHeld) event.preventDefault();
  }

  /** Keyboards and screen readers click without a pointer: a held key then acts once. */
  protected onClick({ detail }: MouseEvent) {
    const { repeatsWhileHeld, press } = this.uiKey();
    if (!repeatsWhileHeld || detail === 0) void press();
  }
}
