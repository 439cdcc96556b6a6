/**
 * SVG path of the arc for `value` of `max`, clockwise from the top; with `semicircle`, `max` is
 * half a turn.
 */
export function arcPath(
  value: number,
  max: number,
  pathRadius: number,
  elementRadius: number,
  semicircle = false,
): string {
  // SVG draws nothing for an arc that ends at its start.
  const share = Math.min(value / max, 0.99999);
  const angle = share * (semicircle ? Math.PI : 2 * Math.PI);
  const x = elementRadius + pathRadius * Math.sin(angle);
  const y = elementRadius - pathRadius * Math.cos(angle);
  const large = angle > Math.PI ? 1 : 0;
  return `M ${elementRadius} ${elementRadius - pathRadius} A ${pathRadius} ${pathRadius} 0 ${large} 1 ${x} ${y}`;
}

type Easing = (elapsed: number, start: number, change: number, duration: number) => number;

const createEasing =
  (curve: (progress: number) => number): Easing =>
  (elapsed, start, change, duration) =>
    start + change * curve(duration > 0 ? elapsed / duration : 1);

export const easings = {
  linearEase: createEasing((progress) => progress),
  easeInCubic: createEasing((progress) => progress ** 3),
  easeOutCubic: createEasing((progress) => 1 - (1 - progress) ** 3),
  easeInOutCubic: createEasing((progress) =>
    progress < 0.5 ? 4 * progress ** 3 : 1 - (2 - 2 * progress) ** 3 / 2,
  ),
};
