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
}
