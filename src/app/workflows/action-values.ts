/*
 * Shows the controls that fit the draft's type: a toggle for a switch, a slider for a dimmer, and
 * selects for a curtain or a remote, the latter with a temperature stepper. It keeps no state of
 * its own. Each control reads the draft and emits only the field it changes, and the display
 * follows once the parent passes in the merged draft. ActionForm does that merge in its change
 * method. A type without a case here renders nothing.
 */
import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { add, remove } from 'ionicons/icons';
import { CurtainDirection } from '../core/model/scene';
import { LevelSlider } from '../ui/level-slider';
import { Choice } from '../ui/prompts/pick-one';
import { Select } from '../ui/select';
import { ActionDraft, IrAction, temperatureRange } from './action-draft';

/**
 * The labels are translation keys, the values go into the draft's curtainAction as they are.
 */
const curtainChoices: Choice<CurtainDirection>[] = [
  { label: 'NewTriggerPage.open', value: 'cart_up' },
  { label: 'NewTriggerPage.close', value: 'cart_down' },
];
/**
 * The template compares with 'temp' in two places: to reveal the stepper and to keep the line
 * between it and the select. Whoever changes that value has to change both comparisons.
 */
const remoteKeyChoices: Choice<IrAction>[] = [
  { label: 'NewTriggerPage.powerOn', value: 'POWER ON' },
  { label: 'NewTriggerPage.powerOff', value: 'POWER OFF' },
  { label: 'NewTriggerPage.changeTemp', value: 'temp' },
];

/** The fields for what an action does to its switch, curtain or air conditioner. */
@Component({
  selector: 'workflows-action-values',
  imports: [IonButton, IonIcon, IonItem, IonToggle, LevelSlider, Select, TranslatePipe],
  template: `
    @let action = draft();
    @switch (action.type) {
      @case ('switch') {
        <ion-item>
          <ion-toggle
            [checked]="action.on"
            (ionChange)="changed.emit({ on: $event.detail.checked })"
          >
            <span class="action"
              >{{ 'NewTriggerPage.action' | translate }}
              <b>{{
                (action.on ? 'NewTriggerPage.turnOn' : 'NewTriggerPage.turnOff') | translate
              }}</b></span
            >
          </ion-toggle>
        </ion-item>
      }
      @case ('regulate') {
        <div class="level">
          {{ 'NewTriggerPage.level' | translate }} <b>{{ action.step }}</b>
          <ui-level-slider
            [label]="'NewTriggerPage.level' | translate"
            [min]="1"
            [max]="dimmerSteps()"
            [value]="action.step"
            (released)="changed.emit({ step: $event })"
          />
        </div>
      }
      @case ('curtain') {
        <ui-select
          translateLabels
          lines="none"
          [label]="'NewTriggerPage.action' | translate"
          [placeholder]="'common.select' | translate"
          [choices]="curtainChoices"
          [value]="action.curtainAction"
          (chosen)="changed.emit({ curtainAction: $event })"
        />
      }
      @case ('ir') {
        <ui-select
          translateLabels
          [lines]="action.remoteKey === 'temp' ? undefined : 'none'"
          [label]="'NewTriggerPage.action' | translate"
          [placeholder]="'common.select' | translate"
          [choices]="remoteKeyChoices"
          [value]="action.remoteKey"
          (chosen)="changed.emit({ remoteKey: $event })"
        />
        @if (action.remoteKey === 'temp') {
          <ion-item>
            {{ 'NewTriggerPage.temperature' | translate }}
            <div class="stepper" slot="end">
              <ion-button color="light" aria-label="-" (click)="changeTemperature(-1)">
                <ion-icon slot="icon-only" aria-hidden="true" [icon]="icons.remove" />
              </ion-button>
              <b role="status">{{ action.temperature }}</b>
              <ion-button color="light" aria-label="+" (click)="changeTemperature(1)">
                <ion-icon slot="icon-only" aria-hidden="true" [icon]="icons.add" />
              </ion-button>
            </div>
          </ion-item>
        }
      }
    }
  `,
  styles: `
    ion-item:last-of-type {
      --inner-border-width: 0;
    }
    b {
      font-weight: 600;
    }
    ion-toggle::part(label) {
      flex: 1;
    }
    .action {
      display: flex;
      justify-content: space-between;
    }
    .level {
      padding: var(--space-4) var(--space-4) 0;

      b {
        float: inline-end;
      }
      ui-level-slider {
        margin-top: var(--space-2);
      }
    }
    .stepper {
      display: flex;
      align-items: center;
      gap: var(--space-1);

      b {
        min-width: 32px;
        text-align: center;
      }
      ion-button {
        width: 48px;
        height: 48px;
        --padding-start: 0;
        --padding-end: 0;
      }
    }
  `,
})
export class ActionValues {
  /**
   * Read-only here. A control that emits a change relies on the parent to send back a new draft;
   * otherwise the level or temperature shown beside it stays the old one.
   */
  readonly draft = input.required<ActionDraft>();
  /**
   * Upper end of the level slider, whose lower end is fixed at 1, so the default gives a span of 1
   * to 5. ActionForm passes the steps of the chosen switch.
   */
  readonly dimmerSteps = input(5);
  /**
   * Carries just what changed, such as { on: true } or { step: 3 }. The receiver has to merge it
   * into the draft, because a field that is absent is unchanged, not cleared.
   */
  readonly changed = output<Partial<ActionDraft>>();

  protected readonly curtainChoices = curtainChoices;
  protected readonly remoteKeyChoices = remoteKeyChoices;
  /**
   * Grouped under one member so that the template can reach both imported icons.
   */
  protected readonly icons = { add, remove };

  /**
   * Expects a difference, not a new temperature; the buttons pass -1 and 1.
   */
  protected changeTemperature(by: number) {
    const temperature = this.draft().temperature + by;
    // Both limits are allowed values. A step beyond them is dropped, not clamped, so at a limit
    // the button stays enabled but emits nothing: with a maximum of 30, 29 + 1 is emitted and 30 +
    // 1 is not.
    if (temperature >= temperatureRange.min && temperature <= temperatureRange.max)
      this.changed.emit({ temperature });
  }
}
