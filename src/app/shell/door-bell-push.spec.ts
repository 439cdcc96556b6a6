/*
 * Checks `chooseReaction` against a table of pushes, each with the launch state, the milliseconds
 * since the last offer and the expected reaction. The function keeps no state and reads no clock,
 * so the rows are independent of each other and need no set-up.
 */
import { DoorBellPush, PushReaction, chooseReaction } from './door-bell-push';

describe('chooseReaction', () => {
  const words = { title: 'Front door', body: 'Somebody rings' };
  const offer: PushReaction = { kind: 'offer', head: words.title, text: words.body };
  // Covers both ways of decoding: `Front%20door` becomes "Front door", while the bare `%` in `100%
  // of a=b` makes `decodeURIComponent` throw, so that text is kept as it stands. Its second `=`
  // checks that a value split at `=` is joined again.
  const link = 'tuyaSmart://x&ct=Front%20door&cc=100% of a=b';

  // A time of 0 shows that rings, motion at launch and the battery notice do not depend on the
  // interval. With 1e9 the interval has long passed, so an undefined result must have another
  // cause. Exactly 60,000 still gives no offer, because the comparison is strict.
  const cases: [
    name: string,
    push: DoorBellPush,
    launched: boolean,
    sinceMs: number,
    expected: PushReaction,
  ][] = [
    [
      'a ring that opened the application',
      { msgType: 'doorbell', devId: 'D' },
      true,
      0,
      { kind: 'video' },
    ],
    ['a ring in the foreground', { ...words, msgType: 'doorbell', devId: 'D' }, false, 0, offer],
    [
      'a ring recognised by its picture',
      { ...words, dpCode: '["doorbell_pic"]', devId: 'D' },
      false,
      0,
      offer,
    ],
    ['a ring recognised by its video', { ...words, openVideoAc: '1', devId: 'D' }, false, 0, offer],
    [
      'a ring with its text in the link',
      { msgType: 'doorbell', devId: 'D', link },
      false,
      0,
      { kind: 'offer', head: 'Front door', text: '100% of a=b' },
    ],
    [
      'a ring from another device',
      { ...words, msgType: 'doorbell', categoryCode: 'sp' },
      false,
      1e9,
      undefined,
    ],
    [
      'motion that opened the application',
      { ...words, dpCode: '["movement_detect_pic"]' },
      true,
      0,
      offer,
    ],
    [
      'motion in the foreground',
      { ...words, dpCode: '["movement_detect_pic"]' },
      false,
      1e9,
      undefined,
    ],
    [
      'motion from a camera in the foreground',
      { ...words, dpCode: '["movement_detect_pic"]', categoryCode: 'sp' },
      false,
      1e9,
      offer,
    ],
    [
      'a camera message soon after the last offer',
      { ...words, categoryCode: 'sp' },
      false,
      60_000,
      undefined,
    ],
    [
      'an empty battery',
      { title: 'Low Power', body: '5 %', categoryCode: 'sp' },
      false,
      0,
      { kind: 'notice', head: 'Low Power', text: '5 %' },
    ],
    ['invalid JSON', { ...words, dpCode: '{', categoryCode: 'sp' }, false, 1e9, offer],
    ['anything else', words, true, 1e9, undefined],
  ];
  it.each(cases)('%s', (_name, push, launched, sinceMs, expected) => {
    expect(chooseReaction(push, launched, sinceMs)).toEqual(expected);
  });
});
