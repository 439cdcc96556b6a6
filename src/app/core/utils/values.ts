/** True for what stands for nothing, also in its text form; a record without fields is something. */
export const isEmpty = (value: unknown): boolean =>
  ([undefined, null, '', 'null', 'undefined', 0, false] as unknown[]).includes(value) ||
  (Array.isArray(value) && !value.length);

/** Letters of every script, blanks and slashes. */
export const validateNameForAlphaSpaces = (text: string) =>
  /^[\p{L}\p{M}\p{Join_Control} /]+$/u.test(text);

/** The length as people count it: a letter with its marks is one, and so is an emoji. */
export const visibleLength = (text: string) => [...new Intl.Segmenter().segment(text)].length;

export const isASCII = (value: unknown): value is string =>
  typeof value === 'string' && /^[\x20-\x7f]*$/.test(value);

export const replaceAll = (text: string, from: string, to: string) =>
  text.replaceAll(from, () => to);

export const arrayToCommaSeparatedString = (list?: unknown[] | null) => list?.join(',') ?? '';

export const objectToArray = <Value>(record: Record<string, Value>): Value[] =>
  Object.values(record);

/** The set with the item, or without it. */
export const toggleInSet = <Item>(set: ReadonlySet<Item>, item: Item, isIncluded: boolean) =>
  new Set(isIncluded ? [...set, item] : [...set].filter((other) => other !== item));

/** A deep copy of records and lists; where the source runs in a circle, the copy leads back into the source. */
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

/** The value in per cent of `max`, rounded down. */
export const normaliseVals = (value: unknown, _min: number, max: number) =>
  Math.floor((100 * Number(value)) / max) || 0;

/** Sorts the list itself, ascending. */
export function sorter<Item extends object>(
  list: Item[],
  key: keyof Item,
  tieKey?: keyof Item | '',
): Item[] {
  const compare = (a: Item, b: Item, by: keyof Item) =>
    Number(a[by] > b[by]) - Number(a[by] < b[by]);
  return list.sort((a, b) => compare(a, b, key) || (tieKey ? compare(a, b, tieKey) : 0));
}
