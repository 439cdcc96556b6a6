/*
 * Checks that an id loses its type and owner, also when the type contains "_", and that a bare id
 * stays whole.
 */
import { stripCachePrefix } from './record-ids';

const cases: [id: string, type: string | undefined, own: string][] = [
  ['switches_R_S', undefined, 'S'],
  ['remote_meta_H_A', 'remote_meta', 'A'],
  ['cams_R_H_C', 'cams_R', 'C'],
  ['S', undefined, 'S'],
  ['A', 'remote_meta', 'A'],
];
it.each(cases)('%s of type %s is %s', (id, type, own) =>
  expect(stripCachePrefix(id, type)).toBe(own),
);
