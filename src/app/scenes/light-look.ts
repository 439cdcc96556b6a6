/*
 * Lets the user pick a look for a light and then the value that belongs to it. The look decides
 * which row appears, and a tap on that row opens the matching picker of `LightsModals`. The
 * setting is never modified here: handlers emit only the fields that changed, so the parent has to
 * merge them and pass the result back before the rows show it.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { levelToPercent } from '../core/utils/colours';
import { SwitchAppliance } from '../core/model/device';
import { LightsModals } from '../lights/lights.modals';
import { LightRow } from '../ui/light-row';
import { Choice } from '../ui/prompts/pick-one';
import { Select } from '../ui/select';
import { ItemSetting } from './scene-items';

/**
 * Ties each look to the channel flag that makes it available; this order is also the order in the
 * select. `as const` keeps the strings literal, so they can index the channels and match the type
 * of `look`.
 */
const lookChoices = [
  { value: 'color', channel: 'rgb_channel', label: 'AppsForScenePage.color' },
  { value: 'brightness', channel: 'white_channel', label: 'AppsForScenePage.brightness' },
  { value: 'www', channel: 'www_channel', label: 'AppsForScenePage.warmWhite' },
] as const;
/**
 * The select needs a value for "no look". `choose` turns it back into undefined, so 'none' is
 * never emitted.
 */
const none = { label: 'AppsForScenePage.none', value: 'none' } as const;

/**
 * Chooses what a colour light shows when a scene turns it on: a colour, a white or its last state.
 */
@Component({
  selector: 'scenes-light-look',
  imports: [LightRow, Select, TranslatePipe],
  template: `
    <ui-select
      translateLabels
      lines="none"
      [label]="'AppsForScenePage.action' | translate"
      [choices]="choices()"
      [value]="setting().look ?? none.value"
      (chosen)="choose($event)"
    />
    @switch (setting().look) {
      @case ('color') {
        <ui-light-row
          [label]="'AppsForScenePage.color' | translate"
          [colour]="setting().color_value"
          (click)="pickColour()"
        />
      }
      @case ('brightness') {
        <ui-light-row
          [label]="'AppsForScenePage.brightness' | translate"
          [whiteLevel]="setting().brightness_value || null"
          (click)="pickWhite()"
        />
      }
      @case ('www') {
        <ui-light-row
          [label]="'AppsForScenePage.warmWhite' | translate"
          [colour]="setting().kelvin_color"
          [kelvin]="setting().kelvin_value"
          (click)="pickWarmWhite()"
        />
      }
    }
  `,
  styles: `
    :host {
      display: block;
      --row-top: 0;
      --row-bottom: 0;
      --value-weight: 600;
    }
  `,
})
export class LightLook {
  readonly light = input.required<SwitchAppliance>();
  readonly setting = input.required<ItemSetting>();
  readonly changed = output<Partial<ItemSetting>>();

  protected readonly none = none;
  private readonly lights = inject(LightsModals);
  /** A recorded choice stays selectable even if the light no longer reports the channel. */
  protected readonly choices = computed((): Choice<ItemSetting['look'] | 'none'>[] => [
    none,
    ...lookChoices.filter(
      ({ value, channel }) =>
        this.light().switch_attribute_struct?.[channel] || this.setting().look === value,
    ),
  ]);

  /**
   * The key `look` is present even when its value is undefined, so a parent that spreads the
   * change over the setting overwrites the earlier look. The values of the other looks are left
   * alone.
   */
  protected choose = (look: ItemSetting['look'] | 'none') =>
    this.changed.emit({ look: look === 'none' ? undefined : look });

  protected async pickColour() {
    const presentColor = this.setting().color_value;
    const color_value = await this.lights.pickLight({ mode: 'color', presentColor });
    if (color_value) this.changed.emit({ color_value });
  }

  protected async pickWhite() {
    const presentBrightness = this.setting().brightness_value?.toString();
    const chosen = await this.lights.pickLight({ mode: 'brightness', presentBrightness });
    const brightness_value = levelToPercent(chosen);
    // Tests for undefined, not truthiness, so a level of 0 is emitted too, although the row shows
    // 0 as no level.
    if (brightness_value !== undefined) this.changed.emit({ brightness_value });
  }

  protected async pickWarmWhite() {
    const presentTemp = this.setting().kelvin_value;
    const chosen = await this.lights.pickLight({ mode: 'www', presentTemp });
    // Both fields go out together because the row shows the colour beside the temperature; one
    // alone would leave a pair that does not match.
    if (chosen) this.changed.emit({ kelvin_value: chosen.temp, kelvin_color: chosen.color });
  }
}
