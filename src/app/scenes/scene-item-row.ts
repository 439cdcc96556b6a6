/*
 * Shows one appliance as a checkbox row and, once it is included, the controls for what it does:
 * power, fan speed, light look and, in a routine, a time for each setting. The row stores no
 * choice itself. It derives `settings` from the `choice` input, builds a new list on an edit and
 * emits the whole `ItemChoice` through `changed`. The parent has to pass that value back in as
 * `choice`, or the row keeps showing the old settings. A non-empty `startTime` switches the layout
 * from one power button to a line per setting.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { TranslatePipe } from '@ngx-translate/core';
import { add, remove } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { LevelSlider } from '../ui/level-slider';
import { TimeField } from '../ui/time-field';
import { ActionPower } from './action-power';
import { LightLook } from './light-look';
import { PowerKeyNote } from './power-key-note';
import { ItemChoice, ItemSetting, SceneItem, defaultSetting } from './scene-items';
import { formatStartTime } from './format-start-time';

/**
 * Includes an appliance in a scene or routine and edits what it does; a routine allows several
 * times.
 */
@Component({
  selector: 'scenes-item-row',
  imports: [
    ActionPower,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonItem,
    LevelSlider,
    LightLook,
    PowerKeyNote,
    TimeField,
    TranslatePipe,
  ],
  template: `
    @let appliance = item();
    @let chosen = !!choice()?.isIncluded;
    <ion-item [lines]="chosen ? 'none' : undefined">
      <ion-checkbox
        justify="start"
        labelPlacement="end"
        [checked]="chosen"
        (ionChange)="setIncluded($event.detail.checked)"
        >{{ appliance.name }}</ion-checkbox
      >
      @if (!startTime()) {
        <scenes-action-power
          slot="end"
          [name]="appliance.name"
          [kind]="appliance.kind"
          [on]="settings()[0]!.on"
          [disabled]="!chosen"
          (toggled)="changeSetting(0, { on: $event })"
        />
      }
    </ion-item>
    @if (chosen) {
      @if (appliance.switchAppliance?.switch_type === 'regulator') {
        <div class="speed">
          {{ 'AppsForScenePage.fanSpeed' | translate }} <b>{{ step() }}</b>
          <ui-level-slider
            [label]="'AppsForScenePage.fanSpeedOf' | translate: appliance"
            [min]="1"
            [max]="appliance.switchAppliance?.dimming_steps ?? 5"
            [value]="step()"
            [disabled]="!turnsOn()"
            (released)="setStep($event)"
          />
        </div>
      }
      @for (setting of settings(); track $index) {
        @let isLast = $last;
        @if (startTime()) {
          <ion-item lines="none">
            <ui-time-field
              #field
              [label]="appliance.name"
              [value]="setting.time ?? ''"
              (valueChange)="setTime($index, $event, field)"
            />
            <scenes-action-power
              slot="end"
              [name]="appliance.name"
              [kind]="appliance.kind"
              [on]="setting.on"
              (toggled)="changeSetting($index, { on: $event })"
            />
            <ion-button
              slot="end"
              fill="clear"
              [attr.aria-label]="
                (isLast ? 'AppsForScenePage.addTo' : 'AppsForScenePage.removeFrom')
                  | translate: appliance
              "
              (click)="isLast ? addSetting() : removeSetting($index)"
            >
              <ion-icon
                slot="icon-only"
                aria-hidden="true"
                [icon]="isLast ? icons.add : icons.remove"
              />
            </ion-button>
          </ion-item>
        }
        @if (appliance.switchAppliance?.switch_type === 'color' && setting.on) {
          <scenes-light-look
            [light]="appliance.switchAppliance!"
            [setting]="setting"
            (changed)="changeSetting($index, $event)"
          />
        }
        @if (appliance.remote; as remote) {
          <scenes-power-key-note [remote]="remote" [on]="setting.on" />
        }
      }
    }
  `,
  styles: `
    :host {
      display: block;
      overflow: hidden;
      border-radius: var(--row-top, 0) var(--row-top, 0) var(--row-bottom, 0) var(--row-bottom, 0);
      background: var(--item-bg);
    }
    :host(:not(:last-child)) {
      border-bottom: 1px solid var(--hairline);
    }
    ion-item {
      --border-radius: 0;
      --inner-border-width: 0;
    }
    ion-checkbox {
      flex: 1;
      min-width: 0;
    }
    .speed {
      padding: 0 var(--space-4) var(--space-3);
    }
    b {
      float: inline-end;
      font-weight: 600;
    }
    ui-level-slider {
      margin-top: var(--space-1);
    }
    ion-button {
      width: var(--touch);
      margin-inline: 0 -12px;
      font-size: 18px;
    }
  `,
})
export class SceneItemRow {
  readonly item = input.required<SceneItem>();
  /**
   * While undefined, the row is unchecked and shows the default setting.
   */
  readonly choice = input<ItemChoice>();
  /** Start time of the routine, "07:05"; empty in a scene. */
  readonly startTime = input('');
  /**
   * Carries a full replacement for `choice`, not just the part that was edited.
   */
  readonly changed = output<ItemChoice>();

  protected readonly icons = { add, remove };
  private readonly say = inject(Say);

  /**
   * Never empty, which the `[0]!` reads in the template, `step` and `addSetting` rely on. Without
   * stored settings a fan shows `{ on: false, step: 1 }` in a scene, and `{ on: true, step: 1,
   * time: '07:05' }` in a routine that starts at 07:05.
   */
  protected readonly settings = computed((): readonly ItemSetting[] => {
    const chosen = this.choice()?.settings ?? [];
    return chosen.length ? chosen : [defaultSetting(this.item(), this.startTime())];
  });
  /**
   * The first setting can speak for the others because `setStep` writes one level to them all.
   * Without a step it falls back to 1, the slider's minimum.
   */
  protected readonly step = computed(() => this.settings()[0]!.step ?? 1);
  /**
   * One setting that turns the fan on is enough to enable the slider: on at 07:00 and off at 09:00
   * still needs a speed.
   */
  protected readonly turnsOn = computed(() => this.settings().some(({ on }) => on));

  /** Keeps the settings, so that they return when the appliance is included again. */
  protected setIncluded = (isIncluded: boolean) =>
    this.changed.emit({ isIncluded, settings: this.settings() });

  /**
   * Merges the changes into a copy of one setting and leaves the input's objects untouched. As it
   * maps over `settings()`, an edit also works on the default setting, which then becomes part of
   * the emitted choice.
   */
  protected changeSetting = (index: number, changes: Partial<ItemSetting>) =>
    this.emitSettings(
      this.settings().map((setting, i) => (i === index ? { ...setting, ...changes } : setting)),
    );

  /** All settings of a dimmer share one level. */
  protected setStep = (step: number) =>
    this.emitSettings(this.settings().map((setting) => ({ ...setting, step })));

  /**
   * Appends without sorting by time. The new line becomes the last one, so it gets the add button
   * and the line before it changes to remove.
   */
  protected addSetting() {
    // The new setting takes over the shared level, since the default would bring step 1: with the
    // fan at 4, the added setting also gets 4. Appliances without a step keep the plain default.
    const { step } = this.settings()[0]!;
    const setting = defaultSetting(this.item(), this.startTime());
    this.emitSettings([...this.settings(), step ? { ...setting, step } : setting]);
  }

  /**
   * The template offers removal on every line but the last, so one setting remains; to drop the
   * appliance altogether, the user unchecks it.
   */
  protected removeSetting = (index: number) =>
    this.emitSettings(this.settings().filter((_, i) => i !== index));

  /**
   * Accepts a time from the start onwards and refuses an earlier one with an alert, without
   * emitting anything.
   */
  protected setTime(index: number, time: string, field: TimeField) {
    const startTime = this.startTime();
    // Comparing strings gives clock order because both are zero-padded "HH:mm": '07:05' equals a
    // start of '07:05' and passes, '06:50' does not.
    if (time >= startTime) return this.changeSetting(index, { time });
    const values = { time: formatStartTime(startTime) };
    this.say.alert('AppsForScenePage.wrongTime', 'AppsForScenePage.errorText', values);
    // The refused time never reached `choice`, so the `[value]` binding has not changed and would
    // not overwrite what the field shows. It is therefore set directly.
    field.value.set(startTime);
  }

  /**
   * Marks the appliance as included, which fits because the controls that lead here are hidden or
   * disabled while it is unchecked.
   */
  private emitSettings = (settings: readonly ItemSetting[]) =>
    this.changed.emit({ isIncluded: true, settings });
}
