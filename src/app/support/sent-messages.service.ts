import { inject, linkedSignal, Service } from '@angular/core';
import { hasResponse } from '../core/model/http-error';
import { ConversationEntry } from '../core/model/support';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';

/** A message of the user's that the ticket's conversation does not hold yet. */
export interface SentMessage extends ConversationEntry {
  id: number;
  ticket_id: string;
  /** "lost": no answer came, and only the conversation can tell whether it has arrived. */
  state: 'sending' | 'sent' | 'lost' | 'failed';
  /** When the other messages with the same words were written; undefined before the conversation was read. */
  earlierTimestamps: ReadonlySet<unknown> | undefined;
  /** When its request ended, by `performance.now()`. */
  endedMs: number;
}

/** How far the clocks of phone and cloud may be apart. */
const maxClockSkewMs = 60_000;
/** Whose claim on an entry of the conversation goes first. */
const matchingOrder: SentMessage['state'][] = ['sent', 'sending', 'lost', 'failed'];

const isCustomerMessage = ({ from, message }: ConversationEntry, text: string) =>
  from === 'customer' && message === text;
const timestampsOf = (entries: readonly ConversationEntry[], text: string) =>
  new Set(entries.flatMap((entry) => (isCustomerMessage(entry, text) ? entry.timestamp : [])));

/** Whether an entry of the conversation may be this message, and not one with the same words. */
function isSameMessage(
  entry: ConversationEntry,
  { message, earlierTimestamps, timestamp }: SentMessage,
) {
  if (!isCustomerMessage(entry, message)) return false;
  if (earlierTimestamps) return !earlierTimestamps.has(entry.timestamp);
  return +new Date(entry.timestamp) > +new Date(timestamp) - maxClockSkewMs;
}

/** Keeps what the user writes to the support desk until it has arrived, also when the ticket is closed. */
@Service()
export class SentMessages {
  private readonly ds = inject(DataService);
  private readonly all = linkedSignal({
    source: inject(SessionService).endedCount,
    computation: (): readonly SentMessage[] => [],
  });
  private lastId = 0;

  ofTicket = (ticket_id: string) => this.all().filter((message) => message.ticket_id === ticket_id);

  /** `known` is the conversation that the user sees; undefined while it has not been read. */
  send(ticket_id: string, message: string, conversation: readonly ConversationEntry[] | undefined) {
    const sent: SentMessage = {
      ...{ id: ++this.lastId, ticket_id, message, from: 'customer', timestamp: Date.now() },
      ...{
        state: 'sending',
        endedMs: Infinity,
        earlierTimestamps: conversation && timestampsOf(conversation, message),
      },
    };
    this.all.update((all) => [...all, sent]);
    this.post(sent);
  }

  /** A second tap still names the message as it was: that one is under way. */
  sendAgain({ id }: SentMessage) {
    const message = this.all().find((one) => one.id === id);
    if (message?.state !== 'failed') return;
    this.setState(id, 'sending', Infinity);
    this.post(message);
  }

  /**
   * Lets go of what the conversation holds that was asked for at this time. The same words may stand
   * there more than once: each entry is one message.
   */
  reconcile(ticket_id: string, conversation: readonly ConversationEntry[], askedMs: number) {
    const entries = [...conversation];
    const arrived = new Set<number>();
    const own = this.ofTicket(ticket_id);
    own.sort((a, b) => matchingOrder.indexOf(a.state) - matchingOrder.indexOf(b.state));
    for (const message of own) {
      const place = entries.findIndex((entry) => isSameMessage(entry, message));
      if (place >= 0) entries.splice(place, 1);
      // The cloud may write differently what it has accepted.
      const isAccepted = message.state === 'sent' && message.endedMs <= askedMs;
      if (place >= 0 || (isAccepted && conversation.length)) arrived.add(message.id);
    }
    this.all.update((all) =>
      all.flatMap((message) => {
        if (message.ticket_id !== ticket_id) return message;
        if (arrived.has(message.id)) return [];
        const isMissing = message.state === 'lost' && message.endedMs <= askedMs;
        const earlierTimestamps = timestampsOf(conversation, message.message);
        return { ...message, earlierTimestamps, state: isMissing ? 'failed' : message.state };
      }),
    );
  }

  private post({ id, ticket_id, message }: SentMessage) {
    this.ds.postCommentInTicketConversation(
      { ticket_id, message },
      () => this.setState(id, 'sent'),
      (failure) => {
        console.info('The message was not sent', failure);
        this.setState(id, hasResponse(failure) ? 'failed' : 'lost');
      },
    );
  }

  private setState(id: number, state: SentMessage['state'], endedMs = performance.now()) {
    this.all.update((all) => all.map((one) => (one.id === id ? { ...one, state, endedMs } : one)));
  }
}
