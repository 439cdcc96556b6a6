import { airConditionerType } from '../../core/infrared/appliance-types';
import { IrAppliance } from '../../core/model/infrared';

/** The names that contain what was typed, in capitals or not; blanks alone find all. */
export const namesLike = (names: string[], typed: string): string[] =>
  typed.trim() ? names.filter((name) => name.toLowerCase().includes(typed.toLowerCase())) : names;

/** Of an air conditioner two keys can be picked; of others nothing is known without their codeset. */
export const fixedKeysOf = ({ type }: IrAppliance): string[] | undefined =>
  type === airConditionerType ? ['POWER ON', 'POWER OFF'] : undefined;
