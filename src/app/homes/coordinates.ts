/** Where a home lies, roughly, as its details show it; nothing when only one half is known. */
export const coordinates = ({ lati, longi }: { lati?: string; longi?: string }) =>
  lati && longi ? `${lati.slice(0, 5)},${longi.slice(0, 5)}` : undefined;
