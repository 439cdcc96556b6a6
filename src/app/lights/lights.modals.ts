import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';
import { SwitchAppliance } from '../core/model/device';

/** The stored text of a light pattern, taken apart. */
export interface LightPattern {
  _id: string;
  name: string;
  preset: boolean;
  /** Durations in milliseconds. */
  pattern: { color: string; duration: number }[];
}

export interface ColourChoice {
  tempColor: string;
  /** A step of the light's dimmer. */
  brightness: number;
}

/** What can be chosen for a light that is to show something later, with what comes back. */
interface LightChoices {
  /** "#rrggbb" */
  color: string;
  /** 0 to 255, with two decimals. */
  brightness: string;
  /** The number of kelvin after a "K", and the colour that stands for it. */
  www: { color: string; temp: string };
}

/** Opens the screens of lights and their colours. */
@Service()
export class LightsModals {
  private readonly notAvailable = notAvailable();

  /** Controls the light while it is open; undefined when nothing was chosen. */
  pickColour(_opened: {
    presentColor: string | undefined;
    device: SwitchAppliance & { showWhite: true; color_conf?: unknown };
    patterns: LightPattern[];
    original_patterns: NonNullable<SwitchAppliance['patterns']>;
  }): Promise<ColourChoice | undefined> {
    this.notAvailable();
    return Promise.resolve(undefined);
  }

  /** Changes no light; undefined when nothing was chosen. */
  chooseLight<Mode extends keyof LightChoices>(_opened: {
    mode: Mode;
    presentColor?: string | null | undefined;
    /** In per cent, as a text. */
    presentBrightness?: string | null | undefined;
    presentTemp?: string | null | undefined;
  }): Promise<LightChoices[Mode] | undefined> {
    this.notAvailable();
    return Promise.resolve(undefined);
  }
}
