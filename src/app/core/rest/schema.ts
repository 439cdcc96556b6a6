/**
 * Parts of a response, written like the response itself. 'id' is a non-empty string; an invalid 'text' becomes
 * empty. A field with "?" may be missing; if it is null or invalid, it is removed, and a list becomes empty.
 */
export type Schema =
  'id' | 'text' | 'number' | readonly [] | readonly [Schema] | { readonly [field: string]: Schema };

const incomplete = new WeakSet();

/** Whether nothing was dropped from a response. Otherwise it is not cached, and a missing record may still exist. */
export const isIntact = (answer: object) => !incomplete.has(answer);

/** Marks a value built from a response as incomplete if the response is. */
export function derivedFrom<Derived extends object>(answer: object, derived: Derived): Derived {
  if (!isIntact(answer)) incomplete.add(derived);
  return derived;
}

/** Drops everything that does not match the schema; undefined when nothing usable is left. */
export function sanitize(schema: Schema, reply: unknown): unknown {
  let isComplete = true;

  function sanitizePart(part: Schema, value: unknown): unknown {
    if (part === 'id') return typeof value === 'string' && value ? value : undefined;
    if (part === 'text') return ['string', 'number'].includes(typeof value) ? value : '';
    if (part === 'number') return typeof value === 'number' ? value : undefined;
    if (isList(part)) return Array.isArray(value) ? sanitizeList(part[0], value) : undefined;
    const isRecord = typeof value === 'object' && value !== null && !Array.isArray(value);
    return isRecord ? sanitizeRecord(part, value as Record<string, unknown>) : undefined;
  }

  function sanitizeList(item: Schema | undefined, values: unknown[]) {
    if (!item || !values.length) return values;
    const list = values
      .map((value) => sanitizePart(item, value))
      .filter((value) => value !== undefined);
    isComplete &&= list.length === values.length;
    return list.length ? list : undefined;
  }

  function sanitizeRecord(fields: Record<string, Schema>, record: Record<string, unknown>) {
    let isEmpty = true;
    for (const [name, part] of Object.entries(fields)) {
      const field = name.replace('?', '');
      const isOptional = field !== name;
      const value = record[field];
      if (isOptional && value === undefined) continue;
      const sanitized = isOptional && value === null ? undefined : sanitizePart(part, value);
      if (sanitized !== undefined) {
        record[field] = sanitized;
        isEmpty = false;
        continue;
      }
      if (!isOptional) return undefined;
      isComplete &&= value === null;
      if (isList(part)) record[field] = [];
      else delete record[field];
    }
    return isEmpty && Object.keys(fields).length ? undefined : record;
  }

  const answer = sanitizePart(schema, reply);
  if (!isComplete && answer) incomplete.add(answer);
  return answer;
}

const isList = (schema: Schema): schema is readonly [] | readonly [Schema] => Array.isArray(schema);
