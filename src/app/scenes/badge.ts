import { SceneAction } from '../core/model/scene';

/** The short label of an action in a list. */
export interface Badge {
  /** Translation key; `percent` is its parameter. */
  text: string;
  percent?: number;
  isOn: boolean;
  /** A border in the colour that the light will have. */
  ring?: { colour: string; widthPx: number };
}

export function badgeOf(action: SceneAction): Badge {
  const { actionType, act_type, dimm_value, brightness_value = 0 } = action;
  if (act_type === 'curtain') {
    const isOn = action.curtain_action === 'cart_up';
    return { text: isOn ? 'SceneBadge.open' : 'SceneBadge.close', isOn };
  }
  const isOn = actionType === 'irAction' ? action.ir_action === 'POWER_ON' : !!action.switch_state;
  const power = { text: isOn ? 'common.on' : 'common.off', isOn };
  if (act_type === 'regulate' && dimm_value !== undefined) {
    return { text: 'SceneBadge.level', percent: Math.round(dimm_value), isOn };
  }
  if (act_type !== 'color') return power;
  if (actionType === 'brightnessAction') {
    const ring = { colour: 'rgb(255 255 255 / 45%)', widthPx: brightness_value / 10 };
    return { text: 'SceneBadge.white', percent: brightness_value, isOn, ring };
  }
  const colour = actionType === 'tempAction' ? action.kelvin_color : action.color_value;
  return { ...power, ...(colour && { ring: { colour, widthPx: 4 } }) };
}
