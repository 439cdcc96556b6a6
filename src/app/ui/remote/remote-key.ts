import { Component, DestroyRef, Directive, ElementRef, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { keyName } from '../../core/infrared/key-names';
import { onAppEvent } from '../../core/pages/while-shown';
import { pressWhileHeld } from './held-key';
import { KeyLook, keyLooks } from './key-looks';

/** One key of a remote and what it does. */
export interface RemoteKey extends KeyLook {
  /** Answers false when it failed. */
  press: () => unknown;
  /** It acts again and again while it is held. */
  held?: boolean;
  /** Turns something on or off. */
  power?: 'on' | 'off';
  /** Its name stands beside its sign, or under it. */
  named?: boolean;
  /** The remote has no such key. */
  missing?: boolean;
  /** Where keys are tried out: whether it was pressed. */
  tried?: boolean;
}

/** The remote whose keys a table names. */
export interface KeySource {
  has(key: string): boolean;
  press(key: string): unknown;
}

/**
 * A key that sends the first of these that the remote has, and looks as the first one does. Without any
 * of them it is missing, unless it is there `always` and then does nothing.
 */
export function keyOf(
  remote: KeySource,
  names: string | string[],
  { always, ...more }: Partial<RemoteKey> & { always?: boolean } = {},
): RemoteKey {
  const all = [names].flat();
  const name = all.find((each) => remote.has(each));
  const look = keyLooks[all[0]!] ?? keyName(all[0]!);
  const press = () => name && remote.press(name);
  return { ...look, missing: !name && !always, press, ...more };
}

/** What a sign shows. */
@Component({
  selector: 'ui-key-sign',
  imports: [IonIcon, TranslatePipe],
  template: `
    @let look = of();
    @if (look.icon) {
      <ion-icon aria-hidden="true" [icon]="look.icon" />
    } @else if (look.glyph) {
      <i class="glyph" [style.--glyph]="look.glyph"></i>
    } @else {
      {{ look.short ?? look.label | translate: look.values }}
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
export class KeySign {
  readonly of = input.required<KeyLook>();
}

/** Makes a button a key of a remote; whoever places it gives it its sign and shape. */
@Directive({
  selector: 'button[uiKey]',
  host: {
    type: 'button',
    '[attr.aria-label]': 'say.text(uiKey().label, uiKey().values)',
    '[attr.aria-pressed]': 'uiKey().tried',
    '[disabled]': 'uiKey().missing',
    '[class]': 'uiKey().power',
    '[style.touch-action]': 'uiKey().held && "none"',
    '(pointerdown)': 'hold($event)',
    '(touchend)': 'lift($event)',
    '(click)': 'press($event)',
    '(contextmenu)': '$event.preventDefault()',
  },
})
export class RemoteKeyButton {
  readonly uiKey = input.required<RemoteKey>();
  protected readonly say = inject(Say);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private endHolding = () => undefined as void;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.endHolding());
    onAppEvent('__paused', () => this.endHolding());
  }

  protected hold(event: PointerEvent) {
    const { held, missing } = this.uiKey();
    if (held && !missing && event.button === 0)
      this.endHolding = pressWhileHeld(this.element, event, () => this.uiKey().press());
  }

  /** A click would follow, and close the dialog that tells why the key failed in the finger's hold. */
  protected lift(event: TouchEvent) {
    if (this.uiKey().held) event.preventDefault();
  }

  /** Keyboards and screen readers click without touching: then a held key acts once. */
  protected press({ detail }: MouseEvent) {
    const { held, press } = this.uiKey();
    if (!held || detail === 0) void press();
  }
}
