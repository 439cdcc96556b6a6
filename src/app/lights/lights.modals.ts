import { Service } from '@angular/core';
import { LiveSwitch } from '../core/devices/live-device';
import { modalOpener } from '../core/dialogs/modal-opener';
import { getTransition } from '../core/utils/transitions';
import { GroupControl } from '../core/model/device';

/** The results of `pickLight` by mode. */
interface PickerResults {
  /** "#rrggbb" */
  color: string;
  /** 0 to 255, with two decimals. */
  brightness: string;
  /** `temp` is "K4000", `color` the matching shade of white. */
  www: { color: string; temp: string };
}

/** Opens the modals of lights; calls resolve when the modal is closed. */
@Service()
export class LightsModals {
  private readonly open = modalOpener();

  /** Controls a light; `turn` toggles it. */
  async controlLight(light: LiveSwitch, turn: () => void): Promise<void> {
    const { ColorPickerPage } = await import('./color-picker.modal');
    await this.open({
      component: ColorPickerPage,
      componentProps: { light, turn },
      ...getTransition('COLOR_PICKER_PAGE'),
    });
  }

  /**
   * Controls a group. `members` are those in the home's list; the modal closes when `isGone`
   * becomes true.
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

  /** Picks a colour, brightness or white without changing a light; undefined if cancelled. */
  async pickLight<Mode extends keyof PickerResults>({
    presentTemp: presentKelvin,
    ...opened
  }: {
    mode: Mode;
    presentColor?: string | null | undefined;
    /** In per cent. */
    presentBrightness?: string | null | undefined;
    presentTemp?: string | null | undefined;
  }): Promise<PickerResults[Mode] | undefined> {
    const { RGBPickerPage } = await import('./rgb-picker.modal');
    const componentProps = { ...opened, presentKelvin };
    return this.open<PickerResults[Mode]>({ component: RGBPickerPage, componentProps });
  }
}
