const formatDegrees = (text: string, [positive, negative]: string) => {
  const value = Number(text);
  return `${Math.abs(value).toFixed(2)}° ${value < 0 ? negative : positive}`;
};

/** The approximate location, such as "12.97° N, 77.59° E"; undefined if a coordinate is missing. */
export const formatCoordinates = ({ lati, longi }: { lati?: string; longi?: string }) =>
  lati && longi ? `${formatDegrees(lati, 'NS')}, ${formatDegrees(longi, 'EW')}` : undefined;
