import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';

/** A row of a list: icon, label, description below it, and value at the end. */
@Component({
  selector: 'ui-row',
  imports: [IonIcon, IonItem],
  host: {
    '[class]': 'kind()',
    '[class.disabled]': 'disabled()',
    '[class.pointed]': 'highlighted()',
  },
  template: `
    <ion-item
      [button]="!!opens()"
      [attr.aria-label]="ariaLabelWithValue()"
      [detail]="opens() === 'page' && !disabled()"
      [disabled]="disabled()"
      [lines]="lines()"
    >
      @if (icon(); as icon) {
        <ion-icon
          slot="start"
          [icon]="icon"
          [attr.aria-label]="iconLabel()"
          [attr.aria-hidden]="!iconLabel()"
        />
      } @else if (glyph(); as glyph) {
        <i slot="start" class="glyph" [style.--glyph]="'var(--glyph-' + glyph + ')'"></i>
      }
      <div class="line">
        <div class="text">
          <span class="label">{{ label() }}</span>
          @if (description(); as description) {
            <small>{{ description }}</small>
          }
        </div>
        @if (value() !== undefined) {
          <span class="value"
            ><bdi>{{ value() }}</bdi></span
          >
        }
      </div>
      <ng-content />
    </ion-item>
  `,
  styles: `
    :host {
      display: block;
    }
    :host(.pointed) ion-item {
      animation: point 500ms 2;
    }
    @keyframes point {
      30%,
      70% {
        --background: var(--gold);
      }
    }
    :host(.disabled) {
      pointer-events: none;
    }
    /* A value that does not fit beside the label wraps below it. */
    .line {
      display: flex;
      flex: 1 1 auto;
      flex-wrap: wrap;
      align-items: center;
      column-gap: var(--space-3);
      min-width: 0;
      padding: 6px 0;
      overflow-wrap: anywhere;

      /* Beside a description the value may take half of the row. */
      &:has(small) {
        flex-wrap: nowrap;

        .text {
          flex-basis: 0;
        }
        .value {
          max-width: 50%;
        }
      }
    }
    .text {
      flex: 1 1 auto;
      min-width: 0;
    }
    small {
      display: block;
      font: var(--type-small);
      color: var(--text-quiet);
    }
    .value {
      min-width: 0;
      margin-inline-start: auto;
      text-align: end;
      color: var(--text-quiet);
    }
    ion-item.item-disabled .label {
      color: var(--text-disabled);
    }
    :host(.danger) .label,
    :host(.danger) ion-icon {
      color: var(--danger);
    }
    :host(.main) ion-icon {
      margin-inline: -7px 9px;
      padding: 8px;
      font-size: 20px;
      border-radius: 50%;
      background: var(--action);
      color: var(--action-text);
    }
  `,
})
export class Row {
  readonly label = input('');
  /** For screen readers, where several rows have the same label. */
  readonly ariaLabel = input<string>();
  readonly description = input<string>();
  readonly value = input<string | number>();
  /** An icon from ionicons, as imported. */
  readonly icon = input<string>();
  /** For screen readers, if the icon is more than decoration. */
  readonly iconLabel = input<string>();
  /** A CSS icon of the theme, such as "remote". */
  readonly glyph = input<string>();
  /** What a tap does; a page is announced by a chevron. Without it the row cannot be tapped. */
  readonly opens = input<'page' | 'action'>();
  readonly disabled = input(false);
  /** Flashes twice, to point the user to the row. */
  readonly highlighted = input(false);
  readonly kind = input<'plain' | 'main' | 'danger'>('plain');
  readonly lines = input<'full' | 'inset' | 'none'>();

  protected readonly ariaLabelWithValue = computed(
    () => this.ariaLabel() && [this.ariaLabel(), this.value() ?? []].flat().join(', '),
  );
}
