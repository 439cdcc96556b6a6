import { Service } from '@angular/core';
import { LiveSwitch } from '../core/devices/live-device';
import { modalOpener } from '../core/dialogs/modal-opener';
import { getTransition } from '../core/utils/transitions';
import { GroupControl } from '../core/model/device';

/** What can be chosen for a light that is to show something later, with what comes back. */
interface PickerResults {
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
  private readonly open = modalOpener();

  /** Controls the light while it is open; `turn` turns it over. */
  async controlLight(light: LiveSwitch, turn: () => void): Promise<void> {
    const { ColorPickerPage } = await import('./color-picker.modal');
    await this.open({
      component: ColorPickerPage,
      componentProps: { light, turn },
      ...getTransition('COLOR_PICKER_PAGE'),
    });
  }

  /**
   * Controls the members of a group together, until `isGone`; their own state is shown of those that are
   * known.
   */
  async controlGroup(
    group: GroupControl,
    members: readonly LiveSwitch[],
    isGone: () => boolean,
  ): Promise<void> {
    const { ColorPickerPage } = await import('./color-picker.modal');
    await this.open({
      component: ColorPickerPage,
      componentProps: { group, members, isGroupGone: isGone },
      ...getTransition('COLOR_PICKER_PAGE'),
    });
  }

  /** Changes no light; undefined when nothing was chosen. */
  async pickLight<Mode extends keyof PickerResults>({
    presentTemp: presentKelvin,
    ...opened
  }: {
    mode: Mode;
    presentColor?: string | null | undefined;
    /** In per cent, as a text. */
    presentBrightness?: string | null | undefined;
    presentTemp?: string | null | undefined;
  }): Promise<PickerResults[Mode] | undefined> {
    const { RGBPickerPage } = await import('./rgb-picker.modal');
    const componentProps = { ...opened, presentKelvin };
    return this.open<PickerResults[Mode]>({ component: RGBPickerPage, componentProps });
  }
}
