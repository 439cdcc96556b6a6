/*
 * Offers the inputs for a schedule's action and shows those that fit the draft's `act_type`. The
 * draft is a two-way model: the controls display its values, and their events go through `change`,
 * which replaces it with an updated copy for the parent to receive. Which types, steps and
 * temperatures can be chosen is decided by the parent through the inputs. Colour and white are
 * picked in a modal, whose result takes the same way back.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { levelToPercent } from '../core/utils/colours';
import { CurtainDirection } from '../core/model/scene';
import { LightsModals } from '../lights/lights.modals';
import { climateModeLabel } from '../ui/climate-control';
import { LevelSlider } from '../ui/level-slider';
import { LightRow } from '../ui/light-row';
import { Choice } from '../ui/prompts/pick-one';
import { Row } from '../ui/row';
import { Select } from '../ui/select';
import { ActType, ScheduleDraft } from './schedule-draft';

/**
 * Translation keys, which the select translates itself. The `Record` type makes the compiler
 * demand a label as soon as `ActType` gets another member.
 */
const actionTypeLabels: Record<ActType, string> = {
  switch: 'ScheduleForm.switchAction',
  regulate: 'ScheduleForm.regulateAction',
  color: 'ScheduleForm.colorAction',
  brightness: 'ScheduleForm.brightnessAction',
  curtain: 'ScheduleForm.curtainAction',
};
/**
 * The values go into the draft as they are and reach the cloud as `curtain_action`.
 */
const curtainChoices: Choice<CurtainDirection>[] = [
  { label: 'ScheduleForm.curtainOpen', value: 'cart_up' },
  { label: 'ScheduleForm.curtainClose', value: 'cart_down' },
];

/** The fields for what a schedule does. */
@Component({
  selector: 'schedules-action-fields',
  imports: [IonItem, IonList, IonToggle, LevelSlider, LightRow, Row, Select, TranslatePipe],
  template: `
    @let values = draft();
    <ion-list>
      @if (actionTypes().length) {
        <ui-select
          translateLabels
          [label]="'ScheduleForm.actionType' | translate"
          [choices]="typeChoices()"
          [value]="values.act_type"
          (chosen)="change({ act_type: $event })"
        />
      }
      @switch (values.act_type) {
        @case ('switch') {
          <ion-item>
            <ion-toggle [checked]="values.on" (ionChange)="change({ on: $event.detail.checked })">
              <span class="action"
                >{{ 'ScheduleForm.action' | translate }}
                <b>{{ (values.on ? 'common.on' : 'common.off') | translate }}</b></span
              >
            </ion-toggle>
          </ion-item>
          @if (temperatures().length && values.on) {
            <ui-select
              [label]="'ScheduleForm.temperature' | translate"
              [placeholder]="'common.select' | translate"
              [choices]="temperatureChoices()"
              [value]="values.temperature"
              (chosen)="change({ temperature: $event })"
            />
            @if (values.mode) {
              <ui-row
                [label]="'RealRemotePage.mode' | translate"
                [value]="climateModeLabel(values.mode) | translate"
              />
            }
          }
        }
        @case ('regulate') {
          <ion-item lines="none">
            {{ 'ScheduleForm.dimmer' | translate }} <b slot="end">{{ values.step ?? 1 }}</b>
          </ion-item>
          <ui-level-slider
            [label]="'ScheduleForm.dimmer' | translate"
            [min]="1"
            [max]="dimmerSteps()"
            [value]="values.step ?? 1"
            (released)="change({ step: $event })"
          />
        }
        @case ('color') {
          <ui-light-row
            [label]="'ScheduleForm.action' | translate"
            [colour]="values.color"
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
            [value]="values.curtain"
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
  /**
   * Holds the whole draft, including fields that the current action type does not show. The parent
   * has to bind it, as there is no default.
   */
  readonly draft = model.required<ScheduleDraft>();
  /** The action types that can be chosen; if empty, the type is fixed. */
  readonly actionTypes = input<readonly ActType[]>([]);
  /**
   * The upper end of the slider, which begins at 1. A draft without a step is displayed as 1,
   * although nothing is written to the draft until the slider is released.
   */
  readonly dimmerSteps = input(5);
  /** Temperatures that an air conditioner supports. */
  readonly temperatures = input<readonly number[]>([]);

  /**
   * Templates reach members of the component but not imports or constants of the module, hence
   * this field and the next.
   */
  protected readonly climateModeLabel = climateModeLabel;
  protected readonly curtainChoices = curtainChoices;
  /**
   * Keeps the parent's order. An empty list hides the select, and the action type then stays what
   * the draft says.
   */
  protected readonly typeChoices = computed(() =>
    this.actionTypes().map((value) => ({ label: actionTypeLabels[value], value })),
  );
  /**
   * The label is text but the value remains a number, so the draft's numeric temperature can match
   * a choice. The template shows the field only if there are temperatures and the schedule turns
   * the unit on.
   */
  protected readonly temperatureChoices = computed(() =>
    this.temperatures().map((value) => ({ label: String(value), value })),
  );
  /**
   * The draft keeps the level in the cloud's scale; row and picker get a percentage. It may be
   * undefined as long as no white was chosen.
   */
  protected readonly white = computed(() => levelToPercent(this.draft().brightness));
  private readonly lights = inject(LightsModals);

  /**
   * Makes a new object, since a signal does not notify when it gets the same one again. Fields
   * that are not mentioned stay: after changing from colour to brightness and back, the colour
   * chosen before is still there. An arrow function, so `this` is bound wherever it is passed.
   */
  protected change = (changes: Partial<ScheduleDraft>) =>
    this.draft.update((draft) => ({ ...draft, ...changes }));

  /**
   * `mode` is both the kind of picker and the name of the draft field that gets the result, so the
   * two names must stay equal.
   */
  protected async openColorPicker(mode: 'color' | 'brightness') {
    // Both present values are handed over whichever mode is opened. The brightness goes in as a
    // percentage in text form.
    const chosen = await this.lights.pickLight({
      mode,
      presentColor: this.draft().color,
      presentBrightness: this.white()?.toString(),
    });
    // Without a choice the draft stays untouched. Otherwise the computed key selects the field:
    // mode 'color' with '#ff0000' sets `color` and leaves `brightness` alone.
    if (chosen) this.change({ [mode]: chosen });
  }
}
