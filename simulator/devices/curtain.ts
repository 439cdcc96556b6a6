import type { Device } from '../world.ts';

/** Moves a curtain: 0 is closed, 100 open. It is quick, so that stopping leaves it where it arrived. */
export function draw({ state: { curt } }: Device, action: unknown, position?: unknown): boolean {
  if (!curt) return false;
  const goal = {
    cart_up: 100,
    cart_down: 0,
    cart_stop: curt.pos,
    set_control: Number(position ?? NaN),
  }[String(action)];
  if (goal === undefined || !(goal >= 0 && goal <= 100)) return false;
  curt.pos = goal;
  return true;
}
