/** By version, from 1 on, for the error correction "M": its bytes in each block, and the blocks. */
const eccBytesPerBlock = [
  10, 16, 26, 18, 24, 16, 18, 22, 22, 26, 30, 22, 22, 24, 24, 28, 28, 26, 26, 26,
];
const blockCounts = [1, 1, 1, 2, 2, 4, 4, 4, 5, 5, 5, 8, 9, 9, 10, 10, 11, 13, 14, 16];

/**
 * A module is turned over where its mask gives 0, with x as the column and y as the row. The index
 * is the number written into the format bits, so the order is fixed.
 */
const masks: ((x: number, y: number) => number)[] = [
  (x, y) => (x + y) % 2,
  (_, y) => y % 2,
  (x) => x % 3,
  (x, y) => (x + y) % 3,
  (x, y) => (Math.floor(x / 3) + Math.floor(y / 2)) % 2,
  (x, y) => ((x * y) % 2) + ((x * y) % 3),
  (x, y) => (((x * y) % 2) + ((x * y) % 3)) % 2,
  (x, y) => (((x + y) % 2) + ((x * y) % 3)) % 2,
];

/**
 * Undefined marks a module still open for data, while true is dark and false is light.
 */
type Grid = (boolean | undefined)[][];

/** The dark and light modules of a text's QR code, row by row. Texts of up to 660 bytes fit. */
export function encodeQrCode(text: string): boolean[][] {
  const bytes = new TextEncoder().encode(text);
  // Takes the smallest version that fits: 10 bytes go into version 1, which holds 14, and 200
  // bytes need version 10, as version 9 ends at 180. Without a match, -1 + 1 gives 0, which no
  // version uses.
  const version = eccBytesPerBlock.findIndex((_, at) => textCapacity(at + 1) >= bytes.length) + 1;
  if (!version) throw new Error('Too long for a QR code');
  const [functionPatterns, data] = [drawFunctionPatterns(version), encodeCodewords(bytes, version)];
  const codes = masks.map((_, mask) => drawCode(functionPatterns, data, mask));
  // On equal penalties the earlier mask stays.
  return codes.reduce((best, code) => (penalty(code) < penalty(best) ? code : best));
}

const sizeInModules = (version: number) => 17 + 4 * version;

/** All bytes of a code; what is left of its modules stays empty. */
const totalBytes = (version: number) =>
  Math.floor(
    drawFunctionPatterns(version)
      .flat()
      .filter((module) => module === undefined).length / 8,
  );

const lengthBits = (version: number) => (version < 10 ? 8 : 16);
const dataBytes = (version: number) =>
  totalBytes(version) - eccBytesPerBlock[version - 1]! * blockCounts[version - 1]!;
/**
 * Mode and length take 12 or 20 bits, and rounding up leaves the half byte that the closing 0000
 * fills. Version 1 has 26 bytes, less 10 for correction and 2 here, so 14 remain.
 */
const textCapacity = (version: number) =>
  dataBytes(version) - Math.ceil((4 + lengthBits(version)) / 8);

/** Everything but the data; what tells the mask is held free. */
function drawFunctionPatterns(version: number): Grid {
  const size = sizeInModules(version);
  const grid: Grid = Array.from({ length: size }, () => Array<undefined>(size).fill(undefined));
  const square = (x: number, y: number, reach: number, isDark: (ring: number) => boolean) => {
    for (let row = Math.max(0, y - reach); row <= Math.min(size - 1, y + reach); row++)
      for (let column = Math.max(0, x - reach); column <= Math.min(size - 1, x + reach); column++)
        grid[row]![column] = isDark(Math.max(Math.abs(row - y), Math.abs(column - x)));
  };

  // Drawn first, as the corner squares and alignment squares overwrite parts of these alternating
  // lines.
  for (let at = 0; at < size; at++) grid[6]![at] = grid[at]![6] = at % 2 === 0;
  const positions = alignmentPositions(version);
  const last = positions.length - 1;
  positions.forEach((y, row) =>
    positions.forEach((x, column) => {
      // Three corners of the alignment raster belong to the large squares drawn below, so only the
      // last one gets a small square.
      const isCorner = [0, last].includes(row) && [0, last].includes(column);
      if (!isCorner || (row === last && column === last)) square(x, y, 2, (ring) => ring !== 1);
    }),
  );
  for (const [x, y] of [
    [3, 3],
    [size - 4, 3],
    [3, size - 4],
  ] as const)
    square(x, y, 4, (ring) => ring !== 2 && ring !== 4);
  // Mask 0 only reserves the places here. Left undefined, they would count as room for data in
  // totalBytes; drawCode writes the real mask later.
  writeFormat(grid, 0);
  if (version >= 7) {
    const bits = (version << 12) | bchRemainder(version, 12, 0x1f25);
    for (let at = 0; at < 18; at++) {
      const [near, far] = [Math.floor(at / 3), size - 11 + (at % 3)];
      grid[near]![far] = grid[far]![near] = ((bits >> at) & 1) === 1;
    }
  }
  return grid;
}

function alignmentPositions(version: number): number[] {
  if (version === 1) return [];
  const count = Math.floor(version / 7) + 2;
  const step = Math.ceil((version * 4 + 4) / (count * 2 - 2)) * 2;
  // Counted back from the far edge, so an uneven gap falls next to 6: version 15 has a step of 22
  // and gives 6, 26, 48, 70.
  const far = Array.from({ length: count - 1 }, (_, at) => sizeInModules(version) - 7 - at * step);
  return [6, ...far.reverse()];
}

/** Tells the error correction, for which "M" is 0, and the mask, in two places. */
function writeFormat(grid: Grid, mask: number) {
  const size = grid.length;
  // The XOR keeps mask 0 from giving fifteen light modules, since its value and check bits are all
  // 0.
  const bits = ((mask << 10) | bchRemainder(mask, 10, 0x537)) ^ 0x5412;
  for (let at = 0; at < 15; at++) {
    const isDark = ((bits >> at) & 1) === 1;
    // Around the first corner it steps over the line of alternating modules.
    const near = at < 6 ? at : at < 8 ? at + 1 : at === 8 ? 7 : 14 - at;
    if (at < 8) grid[near]![8] = grid[8]![size - 1 - at] = isDark;
    else grid[8]![near] = grid[size - 15 + at]![8] = isDark;
  }
  grid[size - 8]![8] = true;
}

/** The check bits behind a value. */
function bchRemainder(value: number, bits: number, divisor: number) {
  let rest = value;
  // Divides in binary without carries; the divisor's top bit clears the bit shifted out, so the
  // rest stays below 2 ** bits. Value 1 with 10 bits and 0x537 leaves 0x137.
  for (let at = 0; at < bits; at++) rest = (rest << 1) ^ ((rest >> (bits - 1)) * divisor);
  return rest;
}

/** The text with its length and filling, cut into blocks that are woven together with their corrections. */
function encodeCodewords(text: Uint8Array, version: number): number[] {
  const capacity = dataBytes(version);
  const bits = [
    '0100',
    text.length.toString(2).padStart(lengthBits(version), '0'),
    ...Array.from(text, (byte) => byte.toString(2).padStart(8, '0')),
    '0000',
  ].join('');
  const data = (bits.match(/.{1,8}/g) ?? []).map((byte) => parseInt(byte.padEnd(8, '0'), 2));
  data.length = Math.min(data.length, capacity);
  // Ten bytes of text make 12 bytes with mode, length and ending; version 1 holds 16, so 0xec,
  // 0x11, 0xec, 0x11 follow.
  for (let at = 0; data.length < capacity; at++) data.push(at % 2 ? 0x11 : 0xec);

  const count = blockCounts[version - 1]!;
  const shortLength = Math.floor(capacity / count);
  const longBlocks = capacity % count;
  const dataBlocks = Array.from({ length: count }, (_, at) => {
    // The longer blocks come last, so a start moves by one for each long block before it. Version
    // 8 cuts 154 bytes into 38, 38, 39 and 39, and the last starts at 3 * 38 + 1 = 115.
    const longBlocksBefore = Math.max(0, at - (count - longBlocks));
    const start = at * shortLength + longBlocksBefore;
    return data.slice(start, start + shortLength + (at >= count - longBlocks ? 1 : 0));
  });
  const corrections = dataBlocks.map((part) => reedSolomon(part, eccBytesPerBlock[version - 1]!));
  return [...interleave(dataBlocks), ...interleave(corrections)];
}

const interleave = (lists: number[][]) =>
  Array.from({ length: Math.max(...lists.map(({ length }) => length)) }, (_, at) =>
    lists.map((list) => list[at]).filter((value) => value !== undefined),
  ).flat();

/** Multiplies in the field of 256 elements in which the corrections are reckoned. */
function multiplyInField(a: number, b: number) {
  let product = 0;
  for (let bit = 7; bit >= 0; bit--) {
    // Doubling past 255 is brought back with 0x11d, so 128 times 2 is 0x1d.
    product = (product << 1) ^ ((product >> 7) * 0x11d);
    product ^= ((b >> bit) & 1) * a;
  }
  return product;
}

function reedSolomon(data: number[], length: number): number[] {
  // Grows by one factor per round, with roots 1, 2, 4 and so on, highest power first; length 2
  // gives [1, 3, 2].
  let divisor = [1];
  for (let at = 0, root = 1; at < length; at++, root = multiplyInField(root, 2)) {
    const by = root;
    divisor = [...divisor, 0].map(
      (value, place) => value ^ multiplyInField(place ? divisor[place - 1]! : 0, by),
    );
  }
  const rest = [...data, ...Array<number>(length).fill(0)];
  data.forEach((_, at) => {
    const factor = rest[at]!;
    // The leading 1 of the divisor turns the place at `at` to 0, so after the last byte only the
    // remainder is left behind the data.
    divisor.forEach((value, place) => (rest[at + place]! ^= multiplyInField(value, factor)));
  });
  return rest.slice(data.length);
}

/** Lays the bytes out in columns of two, up and down from the right, and turns over what the mask says. */
function drawCode(functionPatterns: Grid, bytes: number[], mask: number): boolean[][] {
  // Copied, as the eight masks share the same function patterns.
  const grid = functionPatterns.map((row) => [...row]);
  writeFormat(grid, mask);
  const size = grid.length;
  let bit = 0;
  let isUp = true;
  for (let right = size - 1; right > 0; right -= 2) {
    // Column 6 holds an alternating line, so the pairs shift by one from there on.
    if (right === 6) right--;
    for (let step = 0; step < size; step++) {
      const y = isUp ? size - 1 - step : step;
      for (const x of [right, right - 1]) {
        if (functionPatterns[y]![x] !== undefined) continue;
        // Highest bit first; past the last byte the remaining modules get 0 and are still masked.
        const isSet = (((bytes[bit >> 3] ?? 0) >> (7 - (bit & 7))) & 1) === 1;
        grid[y]![x] = isSet !== (masks[mask]!(x, y) === 0);
        bit++;
      }
    }
    isUp = !isUp;
  }
  return grid as boolean[][];
}

/** Long lines, blocks and what looks like a corner make a code hard to read. */
function penalty(code: boolean[][]): number {
  const rows = code.map((row) => row.map(Number).join(''));
  const columns = rows.map((_, x) => rows.map((row) => row[x]).join(''));
  const lines = [...rows, ...columns];
  const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
  const runs = lines.flatMap((line) => line.match(/0{5,}|1{5,}/g) ?? []);
  // The lookahead also counts overlapping matches; each is an empty string, so only their number
  // matters.
  const corners = lines.flatMap((line) => line.match(/(?=00001011101|10111010000)/g) ?? []);
  // Counts the upper left module of each 2 by 2 square of one colour, so a 3 by 3 area counts four
  // times.
  const squares = rows.flatMap((row, y) =>
    [...row].filter((module, x) => {
      const next = rows[y + 1];
      return (
        x + 1 < row.length &&
        row[x + 1] === module &&
        next?.[x] === module &&
        next[x + 1] === module
      );
    }),
  );
  const dark = rows.join('').replaceAll('0', '').length / rows.length ** 2;
  // Whole steps of 5 percent away from half: 58 percent dark gives 1 and costs 10.
  const imbalance = Math.floor(Math.abs(dark - 0.5) * 20);
  return (
    sum(runs.map(({ length }) => length - 2)) +
    3 * squares.length +
    40 * corners.length +
    10 * imbalance
  );
}
