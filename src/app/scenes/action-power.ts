/*
 * Picks one of two controls by the kind of item: a toggle with a text beside it for a switch, a
 * select with two worded options for the other kinds. Both report a boolean through toggled, so
 * the owner need not know which one was shown.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { SceneItem } from './scene-items';

/**
 * Keyed by the kind of a scene item, with translation keys as values. The kind 'switches' is left
 * out because powerLabels handles it; a further kind needs an entry here or its own case there.
 */
const labels = {
  curtains: { on: 'AppsForScenePage.open', off: 'AppsForScenePage.close' },
  remotes: { on: 'AppsForScenePage.powerOn', off: 'AppsForScenePage.powerOff' },
};

/** The control that sets a switch on or off, a curtain open or closed, or a remote's power. */
@Component({
  selector: 'scenes-action-power',
  imports: [IonSelect, IonSelectOption, IonToggle, TranslatePipe],
  // Otherwise ion-item adopts the disabled style of the control.
  host: { '(ionStyle)': '$event.stopPropagation()' },
  template: `
    @if (powerLabels(); as labels) {
      <ion-select
        interface="action-sheet"
        [attr.aria-label]="name()"
        [cancelText]="'common.cancel' | translate"
        [disabled]="disabled()"
        [value]="on()"
        (ionChange)="toggled.emit($event.detail.value)"
      >
        <ion-select-option [value]="true">{{ labels.on | translate }}</ion-select-option>
        <ion-select-option [value]="false">{{ labels.off | translate }}</ion-select-option>
      </ion-select>
    } @else {
      <span [class.quiet]="disabled()">{{ (on() ? 'common.on' : 'common.off') | translate }}</span>
      <ion-toggle
        [attr.aria-label]="name()"
        [checked]="on()"
        [disabled]="disabled()"
        (ionChange)="toggled.emit($event.detail.checked)"
      />
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 10px;
      margin-inline-start: var(--space-3);
      font-size: 15px;
    }
    ion-select::part(text) {
      font-weight: 600;
    }
  `,
})
export class ActionPower {
  /** The appliance's name, for screen readers. */
  readonly name = input('');
  readonly kind = input.required<SceneItem['kind']>();
  /**
   * For a curtain true means open, for a remote it means power on. The value only flows in; a
   * change by the user leaves through toggled.
   */
  readonly on = input(false);
  readonly disabled = input(false);
  readonly toggled = output<boolean>();

  /**
   * Undefined is what makes the template fall through to the toggle. For 'curtains' it gives the
   * open and close keys, which become the options with the values true and false.
   */
  protected readonly powerLabels = computed(() => {
    const kind = this.kind();
    return kind === 'switches' ? undefined : labels[kind];
  });
}
