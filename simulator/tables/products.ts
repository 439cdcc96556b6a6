/**
 * Draws a product with a number of keys. CSS variables set the colours of the body and the
 * highlighted key.
 */
type Drawing = (count: number) => string;

/**
 * `x` is the left edge, while the height is spread evenly around y = 34, the middle of the 68-high
 * view box: a height of 44 reaches from 12 to 56.
 */
const body = (x: number, width: number, height: number, radius = 8) =>
  `<rect x="${x}" y="${34 - height / 2}" width="${width}" height="${height}" rx="${radius}" fill="var(--body)"/>`;
const hole = (x: number, y: number, radius: number) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="#101010"/>`;
/** The key that the highlighted version marks. */
const highlightedKey = (x: number, y: number, radius: number) =>
  `${hole(x, y, radius)}<circle cx="${x}" cy="${y}" r="${radius + 1}" fill="none" stroke="var(--key)" stroke-width="2"/>`;
/**
 * Takes path data in absolute view box coordinates, so a shape does not move along when its body
 * is moved or resized.
 */
const light = (shape: string) => `<path d="${shape}" fill="#b5b1aa"/>`;
const dot = (x: number, y: number, radius: number) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="#b5b1aa"/>`;

/** One row for up to three keys, else two. */
const keys = (count: number, middle: number, step: number) =>
  Array.from({ length: count }, (_, index) => {
    // Five keys give three per row, so the second row has two.
    const inRow = count < 4 ? count : Math.ceil(count / 2);
    // Centres a full row on `middle`: three keys at 44 with step 20 land on 24, 44 and 64. A
    // shorter second row keeps the columns of the first and so starts at the left.
    const x = middle + ((index % inRow) - (inRow - 1) / 2) * step;
    const y = count < 4 ? 34 : index < inRow ? 23 : 45;
    // Index 0 is falsy, so the first key is the one drawn with the ring.
    return (index ? hole : highlightedKey)(x, y, 6);
  }).join('');

/** The first family whose pattern matches the name; a digit in the name is the number of keys. */
const families: [name: RegExp, drawing: Drawing][] = [
  [
    /QIR|IR_BLASTER|DONGLE/,
    () =>
      `<circle cx="44" cy="34" r="26" fill="var(--body)"/>${highlightedKey(44, 34, 15)}${dot(44, 34, 3)}`,
  ],
  [
    /PLUG|ADAPTER|TRAVEL|SMART_TA/,
    () => `${body(18, 52, 52, 14)}${highlightedKey(44, 34, 18)}${dot(38, 34, 3)}${dot(50, 34, 3)}`,
  ],
  [
    /CURT/,
    () =>
      `${body(8, 72, 8, 4)}<path d="M14 38h22v26q-11 6-22 0zM52 38h22v26q-11 6-22 0z" fill="var(--body)"/>${highlightedKey(44, 52, 5)}`,
  ],
  [
    /LOCK/,
    () =>
      `${body(33, 22, 64, 11)}${highlightedKey(44, 16, 6)}${light('M44 40h26a4 4 0 0 1 0 8H44z')}`,
  ],
  [
    /GATEWAY/,
    () => `${body(12, 64, 28, 10)}${highlightedKey(26, 34, 5)}${dot(44, 34, 3)}${dot(56, 34, 3)}`,
  ],
  [
    /CAM/,
    () =>
      `<circle cx="44" cy="28" r="24" fill="var(--body)"/><path d="M30 62h28l-5-14H35z" fill="var(--body)"/>${highlightedKey(44, 28, 12)}${dot(47, 25, 3)}`,
  ],
  [/BELL/, () => `${body(29, 30, 64, 15)}${hole(44, 18, 7)}${highlightedKey(44, 47, 9)}`],
  [
    /MOTOR|VALVE/,
    () =>
      `${body(12, 64, 46, 10)}${highlightedKey(30, 34, 10)}${hole(57, 34, 10)}${light('M64 1h4v12h-4z')}`,
  ],
  [
    /CHROMA|BULB|LIGHT/,
    () =>
      `<circle cx="44" cy="26" r="23" fill="var(--body)"/>${highlightedKey(44, 26, 9)}${light('M34 50h20v4H34zM36 57h16v4H36z')}`,
  ],
  [
    /METER|MCB/,
    () =>
      `${body(20, 48, 60, 8)}<path d="M27 12h34v14H27z" fill="#101010"/>${highlightedKey(33, 46, 6)}${hole(55, 46, 6)}`,
  ],
  [
    /THERMOSTAT/,
    () => `${body(14, 60, 60, 14)}${highlightedKey(44, 34, 20)}${light('M42 18h4v14h-4z')}`,
  ],
  [
    /SENSOR|HUB/,
    () =>
      `${body(26, 36, 56, 10)}${highlightedKey(44, 22, 6)}${light('M36 40h16v4H36zM36 48h16v4H36z')}`,
  ],
  [/TOUCH/, (count) => `${body(16, 56, 60, 10)}${keys(count || 2, 44, 18)}`],
  [
    /SW|NODE|QUEX/,
    (count) =>
      body(4, 80, 44, 10) +
      (count > 3
        ? `${keys(count - 1, 27, 17)}${hole(64, 34, 10)}${light('M63 25h2v8h-2z')}`
        : keys(count || 2, 44, 20)),
  ],
];

/** A product's SVG picture; undefined for an unknown name. */
export function drawProduct(file: string): string | undefined {
  // "X.png" and "X_HIGH.png" both become X, so the suffix cannot influence which family matches.
  const name = file.replace(/(_HIGH)?\.png$/, '');
  // Order in the list decides between overlapping patterns: a name with both LOCK and GATEWAY is
  // drawn as a lock.
  const drawing = families.find(([family]) => family.test(name))?.[1];
  if (!drawing) return undefined;
  const isHighlighted = file.endsWith('_HIGH.png');
  // Both versions draw the same shapes; in the plain one the ring is there but transparent, so the
  // two pictures line up exactly.
  const colours = isHighlighted
    ? '--body:#6b6963;--key:#e79427'
    : '--body:#4a4945;--key:transparent';
  // Reads a single digit, the first one: SW_3_REL gives 3, but a 12 would give 1. Without a digit
  // the count is 0, which the switch and touch drawings turn into 2 keys.
  const count = Number(/\d/.exec(name)?.[0] ?? 0);
  return `<svg xmlns="http://www.w3.org/2000/svg" width="88" height="68" viewBox="0 0 88 68" style="${colours}">${drawing(count)}</svg>`;
}
