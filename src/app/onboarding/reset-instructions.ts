/*
 * Turns a device type's reset pattern into a drawing name, two dictionary keys and, for patterns
 * that repeat an action, a count.
 */
import { AppConstants } from '../core/brand/app-constants';
import { ResetPattern } from '../core/model/device-type';

const { DEVICE_TYPE_RESET_PATTERN_TYPES: RESET, device_types } = AppConstants;

/** How to reset a device of this type; `head` and `text` are dictionary keys. */
export function resetInstructions(
  type: string,
  { factoryset_pattern, factoryset_pattern_meta }: ResetPattern = {},
) {
  const count = factoryset_pattern_meta?.count;
  switch (factoryset_pattern) {
    case RESET.POWER_ON_AND_OFF:
      // A missing count and a count of 0 both become 4 because of `||`; a count of 6 stays 6.
      return {
        drawing: 'switch',
        head: 'PreConfigPage.offOn',
        text: 'PreConfigPage.offOnText',
        count: count || 4,
      };
    case RESET.HOLD_AND_PRESS_A_BUTTON:
      return {
        drawing: 'button',
        head: 'PreConfigPage.hold',
        text: 'PreConfigPage.holdText',
        count: count || 5,
      };
    default:
      // Has no `count`, even if the pattern's metadata contains one. An unknown or missing pattern
      // gets an empty drawing name.
      return {
        drawing: factoryset_pattern === RESET.SWITCH_ON_AND_OFF ? 'switch' : '',
        head: 'PreConfigPage.reset',
        text: device_types[type]?.failed_text ?? 'PreConfigPage.resetText',
      };
  }
}
