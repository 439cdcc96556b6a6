import { Component, DestroyRef, Directive, ElementRef, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { keyText } from '../../core/infrared/key-text';
import { onAppEvent } from '../../core/pages/on-app-event';
import { pressWhileHeld } from './press-while-held';
import { KeyAppearance, keyAppearances } from './key-appearances';

/** One key of a remote and what it does. */
export interface RemoteKey extends KeyAppearance {
  /** Answers false when it failed. */
  press: () => unknown;
  /** It acts again and again while it is held. */
  repeatsWhileHeld?: boolean;
  /** Turns something on or off. */
  power?: 'on' | 'off';
  /** Its name stands beside its sign, or under it. */
  showLabel?: boolean;
  /** The remote has no such key. */
  isMissing?: boolean;
  /** Where keys are tried out: whether it was pressed. */
  wasTried?: boolean;
}

/** The remote whose keys a table names. */
export interface KeyProvider {
  has(key: string): boolean;
  press(key: string): unknown;
}

/**
 * A key that sends the first of these that the remote has, and looks as the first one does. Without any
 * of them it is missing, unless it is there `always` and then does nothing.
 */
export function createKey(
  remote: KeyProvider,
  names: string | string[],
  { always: includeMissing, ...more }: Partial<RemoteKey> & { always?: boolean } = {},
): RemoteKey {
  const candidates = [names].flat();
  const name = candidates.find((each) => remote.has(each));
  const look = keyAppearances[candidates[0]!] ?? keyText(candidates[0]!);
  const press = () => name && remote.press(name);
  return { ...look, isMissing: !name && !includeMissing, press, ...more };
}

/** What a sign shows. */
@Component({
  selector: 'ui-key-label',
  imports: [IonIcon, TranslatePipe],
  template: `
    @let look = appearance();
    @if (look.icon) {
      <ion-icon aria-hidden="true" [icon]="look.icon" />
    } @else if (look.glyph) {
      <i class="glyph" [style.--glyph]="look.glyph"></i>
    } @else {
      {{ look.shortLabel ?? look.label | translate: look.values }}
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
    /* What turns on stands on green, what turns off in a red ring. */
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
    /* Larger text must not push them out of their discs. */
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

/** Makes a button a key of a remote; whoever places it gives it its sign and shape. */
@Directive({
  selector: 'button[uiKey]',
  host: {
    type: 'button',
    '[attr.aria-label]': 'say.translate(uiKey().label, uiKey().values)',
    '[attr.aria-pressed]': 'uiKey().wasTried',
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
    const { repeatsWhileHeld: held, isMissing: missing } = this.uiKey();
    if (held && !missing && event.button === 0)
      this.stopRepeating = pressWhileHeld(this.element, event, () => this.uiKey().press());
  }

  /** A click would follow, and close the dialog that tells why the key failed in the finger's hold. */
  protected onTouchEnd(event: TouchEvent) {
    if (this.uiKey().repeatsWhileHeld) event.preventDefault();
  }

  /** Keyboards and screen readers click without touching: then a held key acts once. */
  protected onClick({ detail }: MouseEvent) {
    const { repeatsWhileHeld: held, press } = this.uiKey();
    if (!held || detail === 0) void press();
  }
}
