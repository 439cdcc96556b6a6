/*
 * Sets a curtain's position from an up, down, stop or position command; false means that nothing
 * changed.
 */
import type { Device } from '../world.ts';

/** Moves a curtain at once: 0 is closed, 100 open. */
export function moveCurtain(
  { state: { curt }, features }: Device,
  action: unknown,
  position?: unknown,
): boolean {
  if (!curt) return false;
  const isInverse = features.curtain_inverse_mode_support?.data.isEnabled === true;
  const [up, down] = isInverse ? [0, 100] : [100, 0];
  const target = {
    cart_up: up,
    cart_down: down,
    cart_stop: curt.pos,
    set_control: Number(position ?? NaN),
  }[String(action)];
  // The negated range test also refuses NaN, which a missing position gives.
  if (target === undefined || !(target >= 0 && target <= 100)) return false;
  curt.pos = target;
  return true;
}
