import { TestBed } from '@angular/core/testing';
import { AlertService } from '../../core/dialogs/alert.service';
import { Say } from '../../core/dialogs/say.service';
import { Programme } from '../../core/model/guide';
import { DataService } from '../../core/rest/data.service';
import { GuideBox } from '../box/guide-box';
import { programmeReminders } from './programme-reminders';

const airing: Programme = {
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
function remindersOf({ typed, refused }: Partial<Case>) {
  const requests: unknown[] = [];
  const toasts: string[] = [];
  const ds: Partial<DataService> = {
    postSetReminder({ codes }, ok) {
      requests.push(codes);
      queueMicrotask(() => ok(refused ? { status: 0, message: 'Too late' } : { status: 1 }));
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
  const say = { toast: (text: string) => toasts.push(text), text: (key: string) => key };
  TestBed.configureTestingModule({
    providers: [
      { provide: AlertService, useValue: { showPrompt } },
      { provide: DataService, useValue: ds },
      { provide: Say, useValue: say },
    ],
  });
  const reminders = TestBed.runInInjectionContext(() => programmeReminders());
  return { ...reminders, requests, toasts };
}

function boxWith(number?: string) {
  const box = new GuideBox({ meta: [{}, {}, {}, { channels }], codeset });
  box.numbers.set(number ? { '1': number } : {});
  return box;
}
const listOf = (box: GuideBox) => box.reminders().map(({ _id }) => _id);

it.each(cases)(
  'a reminder $title',
  async ({ number, known = [], sent, said = [], listed, ...will }) => {
    const box = boxWith(number);
    box.reminders.set(known.map(at));
    const { set, requests, toasts } = remindersOf(will);
    await set(box, airing);
    expect([requests, toasts]).toEqual([sent, said]);
    expect(listOf(box)).toEqual(listed);
  },
);

it('a programme is forgotten with all its airings, as the cloud does', async () => {
  const box = boxWith();
  box.reminders.set([at('tonight'), at('friday'), { ...at('news'), programid: 'news' }]);
  await remindersOf({}).remove(box, airing);
  expect(listOf(box)).toEqual(['news']);
});
