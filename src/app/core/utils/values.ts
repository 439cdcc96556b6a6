/** Also true for 0, false, "null" and "undefined", but not for an object without fields. */
export const isEmpty = (value: unknown): boolean =>
  ([undefined, null, '', 'null', 'undefined', 0, false] as unknown[]).includes(value) ||
  (Array.isArray(value) && !value.length);

/** Allows letters of all scripts, spaces and slashes. */
export const validateNameForAlphaSpaces = (text: string) =>
  /^[\p{L}\p{M}\p{Join_Control} /]+$/u.test(text);

/** Counts characters as users see them, so that emoji and letters with marks count as one. */
export const visibleLength = (text: string) => [...new Intl.Segmenter().segment(text)].length;

export const isASCII = (value: unknown): value is string =>
  typeof value === 'string' && /^[\x20-\x7f]*$/.test(value);

export const replaceAll = (text: string, from: string, to: string) =>
  text.replaceAll(from, () => to);

export const arrayToCommaSeparatedString = (list?: unknown[] | null) => list?.join(',') ?? '';

export const objectToArray = <Value>(record: Record<string, Value>): Value[] =>
  Object.values(record);

/** Returns a copy of the set with or without the item. */
export const toggleInSet = <Item>(set: ReadonlySet<Item>, item: Item, isIncluded: boolean) =>
  new Set(isIncluded ? [...set, item] : [...set].filter((other) => other !== item));

/** Copies objects and arrays deeply. Circular references lead to the original. */
export const cloneAnObject = <Value>(value: Value): Value => copy(value, []) as Value;

function copy(value: unknown, ancestors: unknown[]): unknown {
  if (ancestors.includes(value)) return value;
  const path = [...ancestors, value];
  if (Array.isArray(value)) return value.map((item) => copy(item, path));
  if (Object.prototype.toString.call(value) !== '[object Object]') return value;
  return Object.fromEntries(
    Object.entries(value as object).map(([key, field]) => [key, copy(field, path)]),
  );
}

/** Percentage of `max`, rounded down. */
export const normaliseVals = (value: unknown, _min: number, max: number) =>
  Math.floor((100 * Number(value)) / max) || 0;

/** Sorts the list in place, ascending. */
export function sorter<Item extends object>(
  list: Item[],
  key: keyof Item,
  tieKey?: keyof Item | '',
): Item[] {
  const compare = (a: Item, b: Item, by: keyof Item) =>
    Number(a[by] > b[by]) - Number(a[by] < b[by]);
  return list.sort((a, b) => compare(a, b, key) || (tieKey ? compare(a, b, tieKey) : 0));
}
