const formatDegrees = (text: string, [positive, negative]: string) => {
  const value = Number(text);
  return `${Math.abs(value).toFixed(2)}° ${value < 0 ? negative : positive}`;
};

/** Where a home lies, roughly, as maps write it; nothing when only one half is known. */
export const formatCoordinates = ({ lati, longi }: { lati?: string; longi?: string }) =>
  lati && longi ? `${formatDegrees(lati, 'NS')}, ${formatDegrees(longi, 'EW')}` : undefined;
