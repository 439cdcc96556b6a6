import { typeOf } from './types.ts';
import type { Device } from '../world.ts';

/** A blaster sends into the dark: it can tell whether it sent, never whether anything heard. */
export const blast = ({ device_type }: Device) => !!typeOf(device_type).sensors_capability.IR;
