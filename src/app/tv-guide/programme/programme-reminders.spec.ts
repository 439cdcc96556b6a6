/*
 * Runs the reminder functions against a fake cloud, prompt and toast, and compares what was sent,
 * what was shown and which reminders remain. A table covers setting a reminder, with the prompt
 * answered or cancelled and the response good, refused or lost. Two further tests check the order
 * of requests and the removal of a whole programme. The reminders live in the box, so each test
 * creates its own.
 */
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
/**
 * Key codes are written as words, so that an expected value such as 'one,two' can be read as the
 * number 12.
 */
const codeset = { _id: 'box', type: 1, keys: [{ '0': 'zero', '1': 'one', '2': 'two' }] };

interface Case {
  title: string;
  /** The provider's number of the channel. */
  number?: string;
  /**
   * If this is missing, the fake prompt is cancelled instead of confirmed.
   */
  typed?: string;
  /**
   * A refusal arrives as a normal response with status 0 and a message, unlike a lost response,
   * which arrives as an error.
   */
  refused?: boolean;
  /** Whether the responses to reminders are lost. */
  lost?: boolean;
  /** Airings that had a reminder before. */
  known?: string[];
  /** The codes of each reminder sent to the cloud, and removals. */
  sent: unknown[];
  toasts?: string[];
  /** Airings that have a reminder afterwards. */
  listed: string[];
}

/**
 * An undefined entry in `sent` is a reminder without codes, sent while the channel's number isn't
 * known. The typed ' 012' shows that spaces are dropped but a leading zero is kept as a key press.
 */
const cases: Case[] = [
  {
    title: 'contains the codes to tune the set-top box',
    number: '12',
    sent: ['one,two'],
    listed: ['tonight'],
  },
  {
    title: 'is sent again with the typed channel number',
    typed: ' 012',
    sent: [undefined, 'zero,one,two'],
    toasts: ['EpgMainPage.reminderSet'],
    listed: ['tonight'],
  },
  {
    title: 'stays without a channel if the typed number is invalid',
    typed: '0',
    sent: [undefined],
    toasts: ['EpgMainPage.invalidNumber'],
    listed: ['tonight'],
  },
  {
    title: 'is removed if the user cancels the question',
    sent: [undefined, 'remove film'],
    listed: [],
  },
  {
    title: 'leaves other reminders of the programme alone if the user cancels',
    known: ['tonight', 'friday'],
    sent: [],
    listed: ['tonight', 'friday'],
  },
  {
    title: 'is not listed if the cloud refuses it',
    number: '12',
    refused: true,
    sent: ['one,two'],
    toasts: ['Too late'],
    listed: [],
  },
  {
    title: 'is not reported as set if the response is lost',
    typed: '12',
    lost: true,
    sent: [undefined, 'one,two'],
    listed: [],
  },
];

/**
 * Makes another airing of the same programme, as only the id differs.
 */
const at = (_id: string) => ({ ...airing, _id });
/** `typed` is the user's answer when asked for the channel's number. */
function createReminders({ typed, refused, lost }: Partial<Case>, isFirstDelayed = false) {
  // Holds reminders and removals in the order in which they are sent, so the tests can compare
  // both at once.
  const requests: unknown[] = [];
  const { promise: firstAnswer, resolve: answerFirst } = Promise.withResolvers<void>();
  // Unless the test wants to hold back the first response, it is released before anything is sent.
  if (!isFirstDelayed) answerFirst();
  const toasts: string[] = [];
  const ds: Partial<DataService> = {
    postSetReminder({ codes }, ok, err) {
      requests.push(codes);
      const answer = () => {
        if (lost) err({ status: 0 });
        else ok(refused ? { status: 0, message: 'Too late' } : { status: 1 });
      };
      // The request has already been added, so a length of 1 means the first one. That one waits
      // for `answerFirst`; later ones are answered in a microtask, which is still after this call
      // returns.
      if (requests.length > 1) queueMicrotask(answer);
      else void firstAnswer.then(answer);
    },
    postUnsetReminder({ programid }, ok) {
      requests.push(`remove ${programid}`);
      queueMicrotask(() => ok(undefined));
    },
  };
  // Picks the fifth and seventh arguments, the handlers for cancelling and agreeing. A changed
  // parameter order of `showPrompt` has to be followed here.
  const showPrompt = (...[, , , , cancel, , agree]: Parameters<AlertService['showPrompt']>) => {
    void (typed === undefined ? cancel({}) : agree({ text: typed }));
    return Promise.resolve({ onDidDismiss: () => Promise.resolve() });
  };
  // Returns keys untranslated, so the expected toasts are keys too, except for the message from
  // the cloud.
  const say = { toast: (text: string) => toasts.push(text), translate: (key: string) => key };
  TestBed.configureTestingModule({
    providers: [
      { provide: AlertService, useValue: { showPrompt } },
      { provide: DataService, useValue: ds },
      { provide: Say, useValue: say },
    ],
  });
  // `inject` needs this context, and the fakes must be provided before it runs.
  const reminders = TestBed.runInInjectionContext(() => programmeReminders());
  return { ...reminders, requests, toasts, answerFirst };
}

const createBox = (number?: string) =>
  new SetTopBox({
    meta: [{}, {}, {}, { channels }],
    codeset: () => codeset,
    // Maps the channel's source id '1' to the number on the box. With '12' the codes become
    // 'one,two'; without a number the map is empty and the user has to be asked.
    providerMap: () => [number ? { '1': number } : {}, {}, {}],
  });
const listOf = (box: SetTopBox) => getReminders(box).map(({ _id }) => _id);

it.each(cases)(
  'a reminder $title',
  async ({ number, known = [], sent, toasts: expectedToasts = [], listed, ...options }) => {
    const box = createBox(number);
    // Stored before `set` runs, so that these count as reminders from earlier.
    box.reminders.value.set(known.map(at));
    const { set, requests, toasts } = createReminders(options);
    await set(box, airing);
    expect([requests, toasts]).toEqual([sent, expectedToasts]);
    expect(listOf(box)).toEqual(listed);
  },
);

it('sends a typed number only after the response to the first reminder', async () => {
  const { set, requests, answerFirst } = createReminders({ typed: '12' }, true);
  const done = set(createBox(), airing);
  // A timer fires after the pending microtasks, so a second request that didn't wait for the first
  // response would already be in the list.
  await new Promise((idle) => setTimeout(idle));
  expect(requests).toEqual([undefined]);
  answerFirst();
  await done;
  expect(requests).toEqual([undefined, 'one,two']);
});

it('removes the reminders of all airings of a programme, as the cloud does', async () => {
  const box = createBox();
  // 'tonight' and 'friday' share the programme 'film', so removing one removes both. 'news' has
  // its own programme and must stay.
  box.reminders.value.set([at('tonight'), at('friday'), { ...at('news'), programid: 'news' }]);
  await createReminders({}).remove(box, airing);
  expect(listOf(box)).toEqual(['news']);
});
