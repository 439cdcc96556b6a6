/**
 * Required parts of a response, written like the response itself. 'id' is a non-empty string; 'text' is only
 * displayed, so that an invalid one becomes empty; a field with "?" is optional.
 */
export type Schema =
  'id' | 'text' | 'number' | readonly [] | readonly [Schema] | { readonly [field: string]: Schema };

const incomplete = new WeakSet();

/** Whether nothing was dropped from a response. If not, it is not cached, and missing records are not gone. */
export const isIntact = (answer: object) => !incomplete.has(answer);

/** Marks a value built from a response as incomplete if the response is. */
export function derivedFrom<Made extends object>(answer: object, made: Made): Made {
  if (!isIntact(answer)) incomplete.add(made);
  return made;
}

/** Drops everything that does not match the schema; undefined when nothing usable is left. */
export function sanitize(schema: Schema, reply: unknown): unknown {
  let isComplete = true;

  function take(part: Schema, value: unknown): unknown {
    if (part === 'id') return typeof value === 'string' && value ? value : undefined;
    if (part === 'text') return ['string', 'number'].includes(typeof value) ? value : '';
    if (part === 'number') return typeof value === 'number' ? value : undefined;
    if (isList(part)) return Array.isArray(value) ? takeList(part[0], value) : undefined;
    const isRecord = typeof value === 'object' && value !== null && !Array.isArray(value);
    return isRecord ? takeRecord(part, value as Record<string, unknown>) : undefined;
  }

  function takeList(item: Schema | undefined, values: unknown[]) {
    if (!item || !values.length) return values;
    const list = values.map((value) => take(item, value)).filter((value) => value !== undefined);
    isComplete &&= list.length === values.length;
    return list.length ? list : undefined;
  }

  function takeRecord(fields: Record<string, Schema>, record: Record<string, unknown>) {
    let isEmpty = true;
    for (const [name, part] of Object.entries(fields)) {
      const field = name.replace('?', '');
      if (field !== name && (record[field] ?? undefined) === undefined) continue;
      record[field] = take(part, record[field]);
      if (record[field] === undefined) return undefined;
      isEmpty = false;
    }
    return isEmpty && Object.keys(fields).length ? undefined : record;
  }

  const answer = take(schema, reply);
  if (!isComplete && answer) incomplete.add(answer);
  return answer;
}

const isList = (shape: Schema): shape is readonly [] | readonly [Schema] => Array.isArray(shape);
