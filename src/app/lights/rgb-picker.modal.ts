/*
 * Shows one of three controls, chosen by mode, and hands the result to the modal's closer on
 * submit. The inputs seed linked signals: a control's event overwrites its signal, and a later
 * change of the input seeds it anew. Nothing leaves the modal before submit, which reads the
 * signals and returns the entry for the current mode. The result's shape therefore differs: a text
 * for a colour or brightness, an object with tint and kelvin for a white.
 */
import { Component, computed, input, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { percentToLevel } from '../core/utils/colours';
import { ActionButton } from '../ui/action-button';
import { ModalHeader } from '../ui/modal-header';
import { BrightnessControl } from './brightness-control';
import { ColourWheel } from './colour-wheel';
import { angleOf, kelvinText, parseKelvin, tintOf } from './temperature';
import { ColorTempDial, DialedTemperature } from './color-temp-dial';

const titles = {
  color: 'RGBPickerPage.colortitle',
  brightness: 'RGBPickerPage.brightnesstitle',
  www: 'RGBPickerPage.warmWhitetitle',
};

/** Picks a colour, a brightness or a white without changing a light. */
@Component({
  selector: 'page-rgb-picker',
  imports: [
    ActionButton,
    BrightnessControl,
    ColorTempDial,
    ColourWheel,
    IonContent,
    ModalHeader,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="title() | translate" />
    <ion-content class="narrow">
      <div>
        @switch (mode()) {
          @case ('color') {
            <lights-colour-wheel
              [label]="title() | translate"
              [colour]="colour()"
              (picked)="colour.set($event)"
            />
          }
          @case ('brightness') {
            <lights-brightness-control
              [label]="title() | translate"
              [percent]="brightness()"
              (chosen)="brightness.set($event)"
            />
          }
          @case ('www') {
            <lights-color-temp-dial
              [label]="title() | translate"
              [kelvin]="startKelvin()"
              (chosen)="temperature.set($event)"
            />
          }
        }
      </div>
      <ui-action-button [label]="'common.submit' | translate" (click)="submit()" />
    </ion-content>
  `,
  styles: `
    div {
      padding: var(--space-4) 0 var(--space-8);
    }
  `,
})
export class RGBPickerPage {
  readonly mode = input<'color' | 'brightness' | 'www'>('color');
  /** "#rrggbb" */
  readonly presentColor = input<string | null>();
  /** In per cent. */
  readonly presentBrightness = input<string | null>();
  /** `value` is "K4000". */
  readonly presentKelvin = input<string | null>();

  protected readonly title = computed(() => titles[this.mode()]);
  protected readonly colour = linkedSignal(() => this.presentColor() || '#FFFFFF');
  /**
   * Only null, undefined or an empty text gives 60. The text "0" is truthy, so a light that is
   * dimmed to 0 starts there.
   */
  protected readonly brightness = linkedSignal(() => Number(this.presentBrightness() || 60));
  protected readonly startKelvin = computed(() => parseKelvin(this.presentKelvin()) ?? 4285);
  /**
   * Tint and kelvin are kept as a pair, so submitting an untouched dial still returns both.
   * Without a present value, 4285 K lies just past the middle of the arc, at about 1 degree, and
   * its tint is "#fefefe".
   */
  protected readonly temperature = linkedSignal<DialedTemperature>(() => {
    const kelvin = this.startKelvin();
    return { kelvin, colour: tintOf(angleOf(kelvin)) };
  });
  private readonly close = modalCloser();

  protected submit() {
    const { colour, kelvin } = this.temperature();
    // The keys must match the modes, because the mode picks the entry. A brightness of 60 per cent
    // becomes "153.00".
    const results = {
      color: this.colour(),
      brightness: percentToLevel(this.brightness()),
      www: { color: colour, temp: kelvinText(kelvin) },
    };
    void this.close(results[this.mode()]);
  }
}
