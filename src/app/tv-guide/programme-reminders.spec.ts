/*
 * Runs one reminder through programmeReminders for each case, with a cloud, a prompt and messages
 * that are faked. Each case states what the user and the cloud do, and the test compares the
 * requests in their order, the toasts, the result and the box's list of reminders. The cases cover
 * a known channel number, a typed one, a cancelled prompt and a refusal by the cloud.
 */
import { TestBed } from '@angular/core/testing';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { Programme } from '../core/model/guide';
import { DataService } from '../core/rest/data.service';
import { GuideBox } from './guide-box';
import { programmeReminders } from './programme-reminders';

const airing: Programme = {
  _id: 'tonight',
  programid: 'film',
  channelid: 'one',
  starttime: 2,
  endtime: 3,
  program: { name: 'Paper Boats' },
};
/**
 * The airing's channel leads to the provider's channel 1, under which the box below has its
 * number.
 */
const channels = { one: { id: 'one', channelname: 'One', source2_channel_id: ['1'] } };
/**
 * Each digit has a code of its own, so 12 becomes one,two and a typed 012 keeps its zero as
 * zero,one,two.
 */
const codeset = { _id: 'box', type: 1, keys: [{ '0': 'zero', '1': 'one', '2': 'two' }] };

interface Case {
  title: string;
  /** The provider's number of the channel. */
  number?: string;
  /** Of which the user will be reminded already. */
  known?: Programme[];
  /**
   * What the user enters in the prompt; when absent, he cancels it.
   */
  typed?: string;
  refused?: boolean;
  /** The codes in each reminder that goes to the cloud, and what is taken back. */
  sent: unknown[];
  /**
   * Message keys or the cloud's own text; when absent, no toast may appear.
   */
  said?: string[];
  /**
   * Both the expected result and whether the airing stands in the list at the end.
   */
  isSet: boolean;
}

const cases: Case[] = [
  { title: 'carries what tunes the box', number: '12', sent: ['one,two'], isSet: true },
  {
    title: 'is sent again with the number that the user types',
    typed: '012',
    sent: [undefined, 'zero,one,two'],
    said: ['EpgMainPage.reminderSet'],
    isSet: true,
  },
  {
    title: 'stays without a channel when what he types is no number',
    typed: '0',
    sent: [undefined],
    said: ['EpgMainPage.invalidNumber'],
    isSet: true,
  },
  {
    title: 'is taken back when he gives up, and with it all of the same programme',
    known: [{ ...airing, _id: 'tomorrow' }],
    sent: [undefined, 'remove film'],
    isSet: false,
  },
  {
    title: 'does not stand in the list when the cloud refuses it',
    number: '12',
    refused: true,
    sent: ['one,two'],
    said: ['Too late'],
    isSet: false,
  },
];

it.each(cases)('a reminder $title', async (one) => {
  const { number, known = [], typed, refused, sent, said = [], isSet } = one;
  const requests: unknown[] = [];
  const toasts: string[] = [];
  const ds: Partial<DataService> = {
    postSetReminder({ codes }, ok) {
      // Without a number the codes are undefined, and that first request is recorded as well: the
      // reminder is sent before the user is asked.
      requests.push(codes);
      // Answers after the call has returned, as a real request would.
      queueMicrotask(() => ok(refused ? { status: 0, message: 'Too late' } : { status: 1 }));
    },
    postUnsetReminder({ programid }, ok) {
      requests.push(`remove ${programid}`);
      queueMicrotask(() => ok(undefined));
    },
  };
  // Picks the handlers for cancel and agree by their position among the parameters, so a change of
  // their order in AlertService has to be followed here.
  const showPrompt = (...[, , , , cancel, , agree]: Parameters<AlertService['showPrompt']>) => {
    void (typed === undefined ? cancel({}) : agree({ text: typed }));
    return Promise.resolve({ onDidDismiss: () => Promise.resolve() });
  };
  // Returns keys untranslated, so the cases can name them.
  const say = { toast: (text: string) => toasts.push(text), text: (key: string) => key };
  TestBed.configureTestingModule({
    providers: [
      { provide: AlertService, useValue: { showPrompt } },
      { provide: DataService, useValue: ds },
      { provide: Say, useValue: say },
    ],
  });
  // Without a number in the case the map is empty, which is what brings up the prompt.
  const box = new GuideBox({
    meta: [{}, {}, {}, { channels }],
    codeset,
    numbers: number ? { '1': number } : {},
  });
  box.reminders.set(known);
  // Gives programmeReminders() the injector with the fakes from above.
  const reminders = TestBed.runInInjectionContext(() => programmeReminders());
  expect(await reminders.set(box, airing)).toBe(isSet);
  expect([requests, toasts]).toEqual([sent, said]);
  // A cancelled reminder has to leave the list empty: the known airing of tomorrow has the same
  // programid, film, and goes too.
  expect(box.reminders()).toEqual(isSet ? [airing] : []);
});
