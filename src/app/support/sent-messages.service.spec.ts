import { TestBed } from '@angular/core/testing';
import { Err, Ok } from '../core/model/http-error';
import { ConversationEntry } from '../core/model/support';
import { DataService } from '../core/rest/data.service';
import { SentMessages } from './sent-messages.service';

const said = (message: string): ConversationEntry => ({ message, from: 'customer', timestamp: 0 });

function open() {
  const posts: { ok: Ok; err: Err }[] = [];
  const ds = {
    postCommentInTicketConversation: (_body: unknown, ok: Ok, err: Err) => posts.push({ ok, err }),
  };
  TestBed.configureTestingModule({ providers: [{ provide: DataService, useValue: ds }] });
  const messages = TestBed.inject(SentMessages);
  const shown = () => messages.of('t').map(({ message, state }) => `${message}: ${state}`);
  return { posts, messages, shown };
}

it('keeps a message until it has arrived, and offers again what has failed', () => {
  const { posts, messages, shown } = open();
  messages.send('t', 'Yes', [said('Yes')]);
  messages.send('t', 'Yes', [said('Yes')]);
  posts[1]!.err();
  messages.settle('t', [said('Yes')], performance.now());
  expect(shown()).toEqual(['Yes: sending', 'Yes: failed']);
  // The conversation may be there before the answer to the message.
  messages.settle('t', [said('Yes'), said('Yes')], performance.now());
  posts[0]!.ok(undefined);
  expect(shown()).toEqual(['Yes: failed']);
  const [failed] = messages.of('t');
  messages.sendAgain(failed!);
  messages.sendAgain(failed!);
  expect(posts).toHaveLength(3);
  posts[2]!.ok(undefined);
  expect(shown()).toEqual(['Yes: sent']);
  // The cloud may write it differently.
  messages.settle('t', [said('Yes'), said('Yes'), said('yes')], performance.now() + 1);
  expect(shown()).toEqual([]);
});
