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
import { ActionPlan, RemoteKey, temperatures } from './action-plan';

const ways: Choice<CurtainDirection>[] = [
  { label: 'NewTriggerPage.open', value: 'cart_up' },
  { label: 'NewTriggerPage.close', value: 'cart_down' },
];
const keys: Choice<RemoteKey>[] = [
  { label: 'NewTriggerPage.powerOn', value: 'POWER ON' },
  { label: 'NewTriggerPage.powerOff', value: 'POWER OFF' },
  { label: 'NewTriggerPage.changeTemp', value: 'temp' },
];

/** What is to happen to the switch, curtain or air conditioner of an action. */
@Component({
  selector: 'workflows-action-values',
  imports: [IonButton, IonIcon, IonItem, IonToggle, LevelSlider, Select, TranslatePipe],
  template: `
    @let now = plan();
    @switch (now.type) {
      @case ('switch') {
        <ion-item>
          <ion-toggle [checked]="now.on" (ionChange)="changed.emit({ on: $event.detail.checked })">
            <span class="action"
              >{{ 'NewTriggerPage.action' | translate }}
              <b>{{
                (now.on ? 'NewTriggerPage.turnOn' : 'NewTriggerPage.turnOff') | translate
              }}</b></span
            >
          </ion-toggle>
        </ion-item>
      }
      @case ('regulate') {
        <div class="level">
          {{ 'NewTriggerPage.level' | translate }} <b>{{ now.step }}</b>
          <ui-level-slider
            [label]="'NewTriggerPage.level' | translate"
            [min]="1"
            [max]="steps()"
            [value]="now.step"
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
          [choices]="ways"
          [value]="now.way"
          (chosen)="changed.emit({ way: $event })"
        />
      }
      @case ('ir') {
        <ui-select
          translateLabels
          [lines]="now.key === 'temp' ? undefined : 'none'"
          [label]="'NewTriggerPage.action' | translate"
          [placeholder]="'common.select' | translate"
          [choices]="keys"
          [value]="now.key"
          (chosen)="changed.emit({ key: $event })"
        />
        @if (now.key === 'temp') {
          <ion-item>
            {{ 'NewTriggerPage.temperature' | translate }}
            <div class="stepper" slot="end">
              <ion-button color="light" aria-label="-" (click)="changeTemp(-1)">
                <ion-icon slot="icon-only" aria-hidden="true" [icon]="icons.remove" />
              </ion-button>
              <b role="status">{{ now.degrees }}</b>
              <ion-button color="light" aria-label="+" (click)="changeTemp(1)">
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
  readonly plan = input.required<ActionPlan>();
  /** How many the dimmer has. */
  readonly steps = input(5);
  readonly changed = output<Partial<ActionPlan>>();

  protected readonly ways = ways;
  protected readonly keys = keys;
  protected readonly icons = { add, remove };

  protected changeTemp(by: number) {
    const degrees = this.plan().degrees + by;
    if (degrees >= temperatures.min && degrees <= temperatures.max) this.changed.emit({ degrees });
  }
}
