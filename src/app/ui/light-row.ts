/*
 * Puts a light's current choice at the end of a `ui-row`: a dot and a text, or the prompt to
 * select when there is neither colour nor text. The inputs only feed the display; the component
 * emits nothing itself, so the parent handles the tap.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronExpandOutline } from 'ionicons/icons';
import { LightDot } from './light-dot';
import { Row } from './row';

/** Row that shows the chosen colour or level of a light; a tap chooses another. */
@Component({
  selector: 'ui-light-row',
  imports: [IonIcon, LightDot, Row, TranslatePipe],
  template: `
    <ui-row opens="action" [label]="label()">
      <span slot="end">
        @if (colour() || valueText()) {
          <ui-light-dot [colour]="colour()" [whiteLevel]="whiteLevel() ?? 0" />
          <b>{{ valueText() }}</b>
        } @else {
          <b>{{ 'common.select' | translate }}</b>
        }
        <ion-icon aria-hidden="true" [icon]="icon" />
      </span>
    </ui-row>
  `,
  styles: `
    :host {
      display: block;
    }
    span {
      display: flex;
      align-items: center;
      gap: 4px;
      margin-inline-start: var(--space-3);
    }
    b {
      margin-inline-start: var(--space-1);
      font-weight: 600;
    }
    ion-icon {
      font-size: 18px;
      color: var(--text-quiet);
    }
  `,
})
export class LightRow {
  readonly label = input('');
  /** A colour, or the one that represents a colour temperature. */
  readonly colour = input<string | null>();
  /** In percent. */
  readonly whiteLevel = input<number | null>();
  /** "K4000" */
  readonly kelvin = input<string>();

  /**
   * A field because the template can't reach the import.
   */
  protected readonly icon = chevronExpandOutline;
  /**
   * The level wins over `kelvin`. It is tested by type, so that 0 still gives "0%" and not the
   * prompt. "K4000" becomes "4000 K"; a text of another form is shown unchanged.
   */
  protected readonly valueText = computed(() => {
    if (typeof this.whiteLevel() === 'number') return `${this.whiteLevel()}%`;
    return this.kelvin()?.replace(/^K(\d+)$/, '$1 K');
  });
}
