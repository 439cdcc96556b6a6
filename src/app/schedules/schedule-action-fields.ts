import { Component, computed, inject, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { levelToPercent } from '../core/utils/colours';
import { CurtainDirection } from '../core/model/scene';
import { LightsModals } from '../lights/lights.modals';
import { LevelSlider } from '../ui/level-slider';
import { LightRow } from '../ui/light-row';
import { Choice } from '../ui/prompts/pick-one';
import { Select } from '../ui/select';
import { ActType, ScheduleDraft } from './schedule-draft';

const actionTypeLabels: Record<ActType, string> = {
  switch: 'ScheduleForm.switchAction',
  regulate: 'ScheduleForm.regulateAction',
  color: 'ScheduleForm.colorAction',
  brightness: 'ScheduleForm.brightnessAction',
  curtain: 'ScheduleForm.curtainAction',
};
const curtainChoices: Choice<CurtainDirection>[] = [
  { label: 'ScheduleForm.curtainOpen', value: 'cart_up' },
  { label: 'ScheduleForm.curtainClose', value: 'cart_down' },
];

/** What a schedule does with its appliance. */
@Component({
  selector: 'schedules-action-fields',
  imports: [IonItem, IonList, IonToggle, LevelSlider, LightRow, Select, TranslatePipe],
  template: `
    @let now = draft();
    <ion-list>
      @if (actionTypes().length) {
        <ui-select
          translateLabels
          [label]="'ScheduleForm.actionType' | translate"
          [choices]="typeChoices()"
          [value]="now.act_type"
          (chosen)="change({ act_type: $event })"
        />
      }
      @switch (now.act_type) {
        @case ('switch') {
          <ion-item>
            <ion-toggle [checked]="now.on" (ionChange)="change({ on: $event.detail.checked })">
              <span class="action"
                >{{ 'ScheduleForm.action' | translate }}
                <b>{{ (now.on ? 'common.on' : 'common.off') | translate }}</b></span
              >
            </ion-toggle>
          </ion-item>
          @if (temperatures().length && now.on) {
            <ui-select
              [label]="'ScheduleForm.temperature' | translate"
              [placeholder]="'common.select' | translate"
              [choices]="temperatureChoices()"
              [value]="now.temperature"
              (chosen)="change({ temperature: $event })"
            />
          }
        }
        @case ('regulate') {
          <ion-item lines="none">
            {{ 'ScheduleForm.dimmer' | translate }} <b slot="end">{{ now.step ?? 1 }}</b>
          </ion-item>
          <ui-level-slider
            [label]="'ScheduleForm.dimmer' | translate"
            [min]="1"
            [max]="dimmerSteps()"
            [value]="now.step ?? 1"
            (released)="change({ step: $event })"
          />
        }
        @case ('color') {
          <ui-light-row
            [label]="'ScheduleForm.action' | translate"
            [colour]="now.color"
            (click)="openColorPicker('color')"
          />
        }
        @case ('brightness') {
          <ui-light-row
            [label]="'ScheduleForm.action' | translate"
            [whiteLevel]="white()"
            (click)="openColorPicker('brightness')"
          />
        }
        @case ('curtain') {
          <ui-select
            translateLabels
            [label]="'ScheduleForm.curtainAction' | translate"
            [placeholder]="'common.select' | translate"
            [choices]="curtainChoices"
            [value]="now.curtain"
            (chosen)="change({ curtain: $event })"
          />
        }
      }
    </ion-list>
  `,
  styles: `
    ion-list.ios {
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    ui-select {
      --value-weight: 600;
    }
    ion-toggle::part(label) {
      flex: 1;
    }
    .action {
      display: flex;
      justify-content: space-between;
    }
    b {
      font-weight: 600;
    }
    ui-level-slider {
      padding: 0 var(--space-4) var(--space-3);
    }
  `,
})
export class ScheduleActionFields {
  readonly draft = model.required<ScheduleDraft>();
  /** The kinds of action from which the user may choose; without any the plan's own stays. */
  readonly actionTypes = input<readonly ActType[]>([]);
  /** How many steps the dimmer has. */
  readonly dimmerSteps = input(5);
  /** Those that an air conditioner can hold. */
  readonly temperatures = input<readonly number[]>([]);

  protected readonly curtainChoices = curtainChoices;
  protected readonly typeChoices = computed(() =>
    this.actionTypes().map((value) => ({ label: actionTypeLabels[value], value })),
  );
  protected readonly temperatureChoices = computed(() =>
    this.temperatures().map((value) => ({ label: String(value), value })),
  );
  protected readonly white = computed(() => levelToPercent(this.draft().brightness));
  private readonly lights = inject(LightsModals);

  protected change = (changes: Partial<ScheduleDraft>) =>
    this.draft.update((plan) => ({ ...plan, ...changes }));

  protected async openColorPicker(mode: 'color' | 'brightness') {
    const chosen = await this.lights.pickLight({
      mode,
      presentColor: this.draft().color,
      presentBrightness: this.white()?.toString(),
    });
    if (chosen) this.change({ [mode]: chosen });
  }
}
