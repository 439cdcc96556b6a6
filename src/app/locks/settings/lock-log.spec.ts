import { entriesIn } from './lock-log';

it('lists what a lock has noted, the newest first, without what has no name', () => {
  const logs = [
    { recordType: 26, operateDate: 1000 },
    { recordType: 2, operateDate: 5000 },
    { recordType: '28', operateDate: '3000' },
    { recordType: 1, operateDate: 'once' },
    { recordType: 3, operateDate: 1e30 },
    null,
  ];
  expect(entriesIn(JSON.stringify(logs))).toEqual([
    { at: 3000, text: 'Unlock Gateway' },
    { at: 1000, text: 'Lock Action' },
    { at: null, text: 'Unlock Action' },
    { at: null, text: 'Unlock Server' },
  ]);
  expect(['no log', '{}'].map(entriesIn)).toEqual(['ETTLO1035', 'ETTLO1033']);
});
