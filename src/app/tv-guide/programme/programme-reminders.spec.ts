import { TestBed } from '@angular/core/testing';
import { AlertService } from '../../core/dialogs/alert.service';
import { Say } from '../../core/dialogs/say.service';
import { Airing } from '../../core/model/guide';
import { DataService } from '../../core/rest/data.service';
import { SetTopBox } from '../set-top-box/set-top-box';
import { programmeReminders, getReminders } from './programme-reminders';

const airing: Airing = {
  _id: 'tonight',
  programid: 'film',
  channelid: 'one',
  starttime: 2,
  endtime: 3,
  program: { name: 'Paper Boats' },
};
const channels = { one: { id: 'one', channelname: 'One', source2_channel_id: ['1'] } };
const codeset = { _id: 'box', type: 1, keys: [{ '0': 'zero', '1': 'one', '2': 'two' }] };

interface Case {
  title: string;
  /** The provider's number of the channel. */
  number?: string;
  typed?: string;
  refused?: boolean;
  /** The programme's reminders of before, by their airings. */
  known?: string[];
  /** The codes in each reminder that goes to the cloud, and what is taken back. */
  sent: unknown[];
  said?: string[];
  /** The airings in the list afterwards. */
  listed: string[];
}

const cases: Case[] = [
  { title: 'carries what tunes the box', number: '12', sent: ['one,two'], listed: ['tonight'] },
  {
    title: 'is sent again with the number that the user types',
    typed: ' 012',
    sent: [undefined, 'zero,one,two'],
    said: ['EpgMainPage.reminderSet'],
    listed: ['tonight'],
  },
  {
    title: 'stays without a channel when what he types is no number',
    typed: '0',
    sent: [undefined],
    said: ['EpgMainPage.invalidNumber'],
    listed: ['tonight'],
  },
  { title: 'is taken back when he gives up', sent: [undefined, 'remove film'], listed: [] },
  {
    title: 'takes no other of the programme along when he gives up',
    known: ['tonight', 'friday'],
    sent: [],
    listed: ['tonight', 'friday'],
  },
  {
    title: 'does not stand in the list when the cloud refuses it',
    number: '12',
    refused: true,
    sent: ['one,two'],
    said: ['Too late'],
    listed: [],
  },
];

const at = (_id: string) => ({ ...airing, _id });
/** `typed` is what the user answers when he is asked for the channel's number. */
function remindersWhere({ typed, refused }: Partial<Case>, isHeld = false) {
  const requests: unknown[] = [];
  const { promise: firstAnswer, resolve: answerFirst } = Promise.withResolvers<void>();
  if (!isHeld) answerFirst();
  const toasts: string[] = [];
  const ds: Partial<DataService> = {
    postSetReminder({ codes }, ok) {
      requests.push(codes);
      const answer = () => ok(refused ? { status: 0, message: 'Too late' } : { status: 1 });
      if (requests.length > 1) queueMicrotask(answer);
      else void firstAnswer.then(answer);
    },
    postUnsetReminder({ programid }, ok) {
      requests.push(`remove ${programid}`);
      queueMicrotask(() => ok(undefined));
    },
  };
  const showPrompt = (...[, , , , cancel, , agree]: Parameters<AlertService['showPrompt']>) => {
    void (typed === undefined ? cancel({}) : agree({ text: typed }));
    return Promise.resolve({ onDidDismiss: () => Promise.resolve() });
  };
  const say = { toast: (text: string) => toasts.push(text), translate: (key: string) => key };
  TestBed.configureTestingModule({
    providers: [
      { provide: AlertService, useValue: { showPrompt } },
      { provide: DataService, useValue: ds },
      { provide: Say, useValue: say },
    ],
  });
  const reminders = TestBed.runInInjectionContext(() => programmeReminders());
  return { ...reminders, requests, toasts, answerFirst };
}

const boxWith = (number?: string) =>
  new SetTopBox({
    meta: [{}, {}, {}, { channels }],
    codeset: () => codeset,
    providerMap: () => [number ? { '1': number } : {}, {}, {}],
  });
const listOf = (box: SetTopBox) => getReminders(box).map(({ _id }) => _id);

it.each(cases)(
  'a reminder $title',
  async ({ number, known = [], sent, said = [], listed, ...will }) => {
    const box = boxWith(number);
    box.reminders.value.set(known.map(at));
    const { set, requests, toasts } = remindersWhere(will);
    await set(box, airing);
    expect([requests, toasts]).toEqual([sent, said]);
    expect(listOf(box)).toEqual(listed);
  },
);

it('a number that was typed quickly goes out after the answer to the first reminder', async () => {
  const { set, requests, answerFirst } = remindersWhere({ typed: '12' }, true);
  const done = set(boxWith(), airing);
  await new Promise((idle) => setTimeout(idle));
  expect(requests).toEqual([undefined]);
  answerFirst();
  await done;
  expect(requests).toEqual([undefined, 'one,two']);
});

it('a programme is forgotten with all its airings, as the cloud does', async () => {
  const box = boxWith();
  box.reminders.value.set([at('tonight'), at('friday'), { ...at('news'), programid: 'news' }]);
  await remindersWhere({}).remove(box, airing);
  expect(listOf(box)).toEqual(['news']);
});
