/*
 * Checks `lightPatterns` with a text of two colours and with an empty one.
 */
import { lightPatterns } from './light-patterns';

it('takes the stored text of a light pattern apart', () => {
  const [party, empty] = lightPatterns([
    { _id: 'p1', name: 'Party', pattern: '#ff0000,500,#0000ff,1500' },
    { _id: 'p2', name: 'Empty', pattern: '' },
  ]);
  expect(party).toEqual({
    _id: 'p1',
    name: 'Party',
    preset: false,
    pattern: [
      { color: '#ff0000', duration: 500 },
      { color: '#0000ff', duration: 1500 },
    ],
  });
  // Splitting an empty text gives one empty part, which must not become a colour.
  expect(empty?.pattern).toEqual([]);
});
