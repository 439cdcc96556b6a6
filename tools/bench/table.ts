/**
 * Prints benchmark figures as an aligned text table, reducing the runs of each to a median and a
 * range. For an even number of runs the median is the upper middle value: 1, 2, 3, 4 gives 3.
 */
const median = (values: number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN;

interface Figure {
  name: string;
  target: number | undefined;
  unit: string;
  /** One value per run. */
  values: number[];
}

const round = (value: number) => (value < 10 ? Math.round(value * 100) / 100 : Math.round(value));

/**
 * A target of 0 cannot be a divisor, so a measured 0 counts as met and anything else as over.
 * Otherwise 150 against 100 gives 1.50.
 */
function formatRatio(measured: number, target?: number) {
  if (target === undefined) return '-';
  if (target) return (measured / target).toFixed(2);
  return measured ? 'over' : '1.00';
}

/** Prints one line per figure: target, median and range. */
export function printTable(figures: Figure[]) {
  const lines = figures.map(({ name, target, unit, values }) => {
    const measured = round(median(values));
    const targetText = target === undefined ? '-' : `${target} ${unit}`;
    const range = `${round(Math.min(...values))} to ${round(Math.max(...values))}`;
    return [name, targetText, `${measured} ${unit}`, formatRatio(measured, target), range];
  });
  const table = [['figure', 'target', 'measured', 'ratio', 'all runs'], ...lines];
  // Each column is as wide as its longest cell, headings included.
  const widths = table[0]!.map((_, index) => Math.max(...table.map((line) => line[index]!.length)));
  for (const line of table)
    console.log(
      line
        .map((cell, index) => (index ? cell.padStart(widths[index]!) : cell.padEnd(widths[index]!)))
        .join('  '),
    );
}
