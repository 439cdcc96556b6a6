/*
 * Tests how messages move between their states and when they disappear, with a fake DataService
 * that records the callbacks of each post. A test ends a request by calling `ok` or `err` itself,
 * and plays a loaded conversation with `read`.
 */
import { TestBed } from '@angular/core/testing';
import { Err, makeErrObj, Ok } from '../core/model/http-error';
import { ConversationEntry } from '../core/model/support';
import { DataService } from '../core/rest/data.service';
import { SentMessages } from './sent-messages.service';

const now = Date.now();
/**
 * A negative minute makes an entry older than the messages that the test sends.
 */
const said = (message: string, minute: number): ConversationEntry => ({
  message,
  from: 'customer',
  timestamp: now + minute * 60_000,
});

function open() {
  const posts: { ok: Ok; err: Err }[] = [];
  const ds = {
    postCommentInTicketConversation: (_body: unknown, ok: Ok, err: Err) => posts.push({ ok, err }),
  };
  TestBed.configureTestingModule({ providers: [{ provide: DataService, useValue: ds }] });
  const messages = TestBed.inject(SentMessages);
  const shown = () => messages.ofTicket('t').map(({ message, state }) => `${message}: ${state}`);
  // Asks one millisecond in the future, so that every request that has ended counts as ended
  // before the conversation was loaded.
  const read = (...entries: ConversationEntry[]) =>
    messages.reconcile('t', entries, performance.now() + 1);
  return { posts, messages, shown, read };
}

it('keeps messages until they have arrived, and allows resending failed ones', () => {
  const { posts, messages, shown, read } = open();
  const old = said('Yes', -9);
  messages.send('t', 'Yes', [old]);
  messages.send('t', 'Yes', [old]);
  posts[0]!.err(makeErrObj({ status: 500, body: '' }));
  read(old);
  expect(shown()).toEqual(['Yes: failed', 'Yes: sending']);
  // The conversation may be loaded before the response to the message arrives.
  read(old, said('Yes', 1));
  // The entry was already matched to this message, because "sending" comes before "failed" in the
  // matching order. The late response finds no message with its id and changes nothing.
  posts[1]!.ok(undefined);
  expect(shown()).toEqual(['Yes: failed']);
  const [failed] = messages.ofTicket('t');
  messages.sendAgain(failed!);
  // `failed` still says "failed", but the stored message is "sending" by now, so there are three
  // posts and not four.
  messages.sendAgain(failed!);
  expect(posts).toHaveLength(3);
  // The earlier read put this entry's timestamp among the known ones, so it cannot pass for the
  // message sent again.
  read(old, said('Yes', 1));
  expect(shown()).toEqual(['Yes: sending']);
  posts[2]!.ok(undefined);
  // The cloud may change the text.
  read(old, said('Yes', 1), said('yes', 2));
  expect(shown()).toEqual([]);
});

it('does not confuse an older message with one sent before the conversation was loaded', () => {
  const { posts, messages, shown, read } = open();
  messages.send('t', 'Yes', undefined);
  posts[0]!.err(makeErrObj({ status: 500, body: '' }));
  // Without known timestamps the time decides: nine minutes earlier is beyond the allowed clock
  // skew of one minute.
  read(said('Yes', -9));
  expect(shown()).toEqual(['Yes: failed']);
});

it('finds out from the conversation whether a message without a response has arrived', () => {
  const { posts, messages, shown, read } = open();
  for (const text of ['Yes', 'No']) messages.send('t', text, []);
  for (const { err } of posts) err(makeErrObj());
  expect(shown()).toEqual(['Yes: lost', 'No: lost']);
  // "Yes" was sent with an empty conversation, so any customer entry with that text matches. "No"
  // has no entry although its request had ended, and so becomes "failed".
  read(said('Yes', 0));
  expect(shown()).toEqual(['No: failed']);
});
