/*
 * Checks the conversion between stored workflow actions and form drafts, the sentences that
 * describe them and the test for completeness, against one small home. A table of stored actions
 * goes through the full round trip: to a draft, to a sentence and back to an equal action. The
 * other tests cover targets that are gone, moved or paired anew, and unfinished drafts.
 */
import { translateToEnglish } from '../../test-english';
import { toPlainText } from '../core/utils/sentences';
import { buildHomeIndex } from '../core/homes/home-index';
import { WorkflowAction } from '../core/model/workflow';
import {
  toWorkflowAction,
  isActionComplete,
  isTargetGone,
  newActionDraft,
  toActionDraft,
  actionSentence,
} from './action-draft';

const place = { device: 'ud', room_id: 'hall' };
/**
 * Without a step count the field is left out altogether, so the default of five steps applies;
 * only fine has its own count, nine.
 */
const output = (_id: string, switch_type: 'toggle' | 'regulator', dimming_steps?: number) => ({
  _id,
  name: _id,
  switch_no: 2,
  switch_type,
  UDid: 'ud',
  ...(dimming_steps && { dimming_steps }),
});
/**
 * The remote's record names no room, whereas the actions built by key store the hall.
 */
const home = buildHomeIndex(
  [
    {
      room_id: 'hall',
      room_name: 'Hall',
      devices: [
        {
          _id: 'ud',
          wd_id: 'wd',
          device_name: 'Blind',
          device_type: 'CURTAIN_DRIVER',
          switch_appliances: [
            output('lamp', 'toggle'),
            output('fan', 'regulator'),
            output('fine', 'regulator', 9),
          ],
        },
      ],
    },
  ],
  [
    {
      _id: 'ac',
      name: 'AC',
      type: 'Air Conditioner',
      paired_ud: { _id: 'blaster', wd_id: 'b' },
    },
  ],
  [{ _id: 'tea', sceneName: 'Tea', actions: [], no_of_apps: 0, isActive: true }],
);
const others = {
  room_id: 'others',
  devices: [{ _id: 'loose', wd_id: 'l', device_name: 'Loose', switch_appliances: [] }],
};
/**
 * The switch number has to equal the one in output, because a rebuilt action takes it from the
 * home.
 */
const turned = (switch_appliance: string, type: 'switch' | 'regulate', switch_value: number) => ({
  ...place,
  type,
  switch_no: 2,
  switch_appliance,
  switch_value,
});
/**
 * The default device is the blaster the remote is paired with; another one gives an action stored
 * before the pairing changed.
 */
const key = (ir_action: 'POWER OFF' | 'temp', ir_action_value: number | null, device = 'blaster') =>
  ({
    type: 'ir',
    room_id: 'hall',
    device,
    ir_appliance: 'ac',
    ir_action,
    ir_action_value,
  }) as const;

/**
 * The levels have to be exactly those written for a step, or the round trip would change them.
 * With five steps, 20 is step 1 and 99 is step 5; with nine steps, 400 / 9 is step 4.
 */
const actions: [WorkflowAction, string | undefined][] = [
  [turned('lamp', 'switch', 1), 'Turn ON lamp in Hall'],
  [turned('fan', 'switch', 0), 'Turn OFF fan in Hall'],
  [turned('fan', 'regulate', 20), 'Set speed to 1 on fan in Hall'],
  [turned('fan', 'regulate', 99), 'Set speed to 5 on fan in Hall'],
  [turned('fine', 'regulate', 400 / 9), 'Set speed to 4 on fine in Hall'],
  [key('POWER OFF', null), 'POWER OFF AC in Hall'],
  [key('temp', 25), 'Set Temperature to 25 on AC in Hall'],
  [{ ...place, type: 'curtain', curtain_action: 'cart_up' }, ' OPEN  blind in Hall'],
  [{ type: 'scene', scene_id: 'tea', sceneName: 'Tea' }, 'Play the scene Tea'],
  [
    { type: 'notification', notification_heading: 'Hot', notification_message: '!', home_id: 'h' },
    'Get a  Notification  saying, "Hot"',
  ],
];

it.each(actions)('describes, opens and saves %o without changes', (stored, sentence) => {
  const draft = toActionDraft(stored, home);
  expect(toPlainText(actionSentence(draft, home)!, translateToEnglish)).toBe(sentence);
  // Removing the stored action forces a rebuild from the form values. Otherwise the original would
  // be handed back and the comparison would prove nothing.
  const rebuilt = toWorkflowAction({ ...draft, stored: undefined }, home, 'h');
  expect(rebuilt).toEqual(stored);
});

it('keeps unchanged actions, even if the target is gone or the level is between two steps', () => {
  const gone = { ...turned('gone', 'switch', 1), _id: 'a1' };
  expect(actionSentence(toActionDraft(gone, home), home)).toBeUndefined();
  // With five steps, 55 lies between 40 and 60, so a rebuild would alter it. toBe demands the very
  // same object.
  for (const stored of [gone, turned('fan', 'regulate', 55)]) {
    expect(toWorkflowAction(toActionDraft(stored, home), home, 'h')).toBe(stored);
  }
  // The remote was moved to another blaster.
  expect(toWorkflowAction(toActionDraft(key('temp', 25, 'old'), home), home, 'h')).toEqual(
    key('temp', 25),
  );
});

it('follows targets to other rooms and keeps the name of a deleted scene', () => {
  // The action says attic, but the lamp's device is in the hall: the draft takes the current room,
  // and saving writes it.
  const moved = toActionDraft({ ...turned('lamp', 'switch', 1), room_id: 'attic' }, home);
  expect(toPlainText(actionSentence(moved, home)!, translateToEnglish)).toBe(
    'Turn ON lamp in Hall',
  );
  expect(toWorkflowAction(moved, home, 'h')).toMatchObject({ room_id: 'hall' });

  const loose = { ...turned('lamp', 'switch', 1), device: 'loose', room_id: null };
  // The draft has the room others where the action has null. Both mean no room, so the object
  // comes back untouched.
  expect(toWorkflowAction(toActionDraft(loose, buildHomeIndex([others])), home, 'h')).toBe(loose);

  const deleted = toActionDraft({ type: 'scene', scene_id: 'gone', sceneName: 'Dinner' }, home);
  expect(toPlainText(actionSentence(deleted, home)!, translateToEnglish)).toBe(
    'Play the scene Dinner',
  );
  // The stored name keeps the sentence readable, yet the scene still counts as gone.
  expect([isTargetGone(deleted, home), isTargetGone(moved, home)]).toEqual([true, false]);
});

it('isActionComplete requires a target and a value', () => {
  const ac = { ...newActionDraft('hall', 'ir'), targetId: 'ac' };
  // A message of blanks counts as empty, because the check trims it.
  const note = { ...newActionDraft('hall', 'notification'), heading: 'Hot', message: ' ' };
  expect([
    isActionComplete(newActionDraft('hall', 'switch')),
    isActionComplete(ac),
    isActionComplete({ ...ac, remoteKey: 'POWER OFF' }),
    isActionComplete(note),
    isActionComplete({ ...note, message: 'Drink' }),
    isActionComplete({ ...newActionDraft('hall', 'curtain'), targetId: 'ud' }),
  ]).toEqual([false, false, true, false, true, false]);
});
