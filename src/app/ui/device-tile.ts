import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ReachabilitySign } from './reachability-sign';

/** Tile of a device with a page of its own, which its icon opens. Projected content comes last. */
@Component({
  selector: 'ui-device-tile',
  imports: [IonIcon, ReachabilitySign],
  template: `
    <article class="tile" role="group" [attr.aria-label]="name()">
      <header>
        <span class="name">
          {{ name() }}
          <ui-reachability-sign [reachability]="isReachable() ? 'all' : 'none'" />
          @if (roomName(); as place) {
            <small>{{ place }}</small>
          }
        </span>
      </header>
      <div>
        <button
          type="button"
          class="sign"
          [attr.aria-label]="name()"
          [attr.aria-busy]="busy()"
          (click)="opened.emit()"
        >
          @if (busy()) {
            <i class="turning-arc"></i>
          }
          @if (icon()) {
            <ion-icon aria-hidden="true" [icon]="icon()" />
          } @else if (applianceIconClass()) {
            <i aria-hidden="true" [class]="applianceIconClass()"></i>
          } @else if (glyph()) {
            <i class="glyph" [style.--glyph]="glyph()"></i>
          }
          @if (actionLabel(); as action) {
            <span class="action">{{ action }}</span>
          }
        </button>
        <small class="kind">{{ typeName() }}</small>
        <ng-content />
      </div>
    </article>
  `,
  styles: `
    :host,
    article {
      display: grid;
    }
    div {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 12px;
      align-self: end;
    }
    button.sign {
      position: relative;
      flex: none;
      width: 72px;
      height: 72px;
      background: var(--body-bg);
      font-size: 32px;
      color: var(--quiet);
    }
    small {
      display: block;
      font: var(--type-small);
      color: var(--quiet);
    }
    .kind {
      /* Wraps below the icon before a word would break. */
      flex: 1 1 min-content;
      font: var(--type-tiny);
    }
    /* Grows with a long word. */
    .sign:has(.action) {
      box-sizing: border-box;
      width: min-content;
      min-width: 72px;
      height: auto;
      aspect-ratio: 1;
      padding: 0 16px;
    }
    .action {
      margin-top: -12px;
      font: var(--type-tiny);
    }
  `,
})
export class DeviceTile {
  readonly name = input('');
  /** The type of device, as shown. */
  readonly typeName = input('');
  /** An icon from ionicons, or else a CSS icon of the theme such as "var(--glyph-door)". */
  readonly icon = input<string>();
  readonly glyph = input('');
  /** CSS class of an appliance icon, instead of both. */
  readonly applianceIconClass = input('');
  /** Below the icon: what a tap does. */
  readonly actionLabel = input('');
  readonly roomName = input('');
  readonly isReachable = input(true);
  /** Its page is being opened. */
  readonly busy = input(false);

  readonly opened = output();
}
