import { inject, linkedSignal, Service } from '@angular/core';
import { hasResponse } from '../core/model/http-error';
import { ConversationEntry } from '../core/model/support';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';

/** A message from this phone that is not in the loaded conversation yet. */
export interface SentMessage extends ConversationEntry {
  id: number;
  ticket_id: string;
  /** "lost": no response; the conversation will show whether the message has arrived. */
  state: 'sending' | 'sent' | 'lost' | 'failed';
  /**
   * Timestamps of older messages with the same text; undefined if the conversation was not loaded.
   */
  earlierTimestamps: ReadonlySet<unknown> | undefined;
  /** When its request ended, by `performance.now()`. */
  endedMs: number;
}

const maxClockSkewMs = 60_000;
/** Order in which messages with the same text are matched to entries of the conversation. */
const matchingOrder: SentMessage['state'][] = ['sent', 'sending', 'lost', 'failed'];

const isCustomerMessage = ({ from, message }: ConversationEntry, text: string) =>
  from === 'customer' && message === text;
const timestampsOf = (entries: readonly ConversationEntry[], text: string) =>
  new Set(entries.flatMap((entry) => (isCustomerMessage(entry, text) ? entry.timestamp : [])));

/**
 * Whether an entry of the conversation can be this message rather than an older one with the same
 * text.
 */
function isSameMessage(
  entry: ConversationEntry,
  { message, earlierTimestamps, timestamp }: SentMessage,
) {
  if (!isCustomerMessage(entry, message)) return false;
  if (earlierTimestamps) return !earlierTimestamps.has(entry.timestamp);
  return +new Date(entry.timestamp) > +new Date(timestamp) - maxClockSkewMs;
}

/**
 * Keeps the user's messages until they appear in the conversation, even if the ticket is closed.
 */
@Service()
export class SentMessages {
  private readonly ds = inject(DataService);
  private readonly all = linkedSignal({
    source: inject(SessionService).endedCount,
    computation: (): readonly SentMessage[] => [],
  });
  private lastId = 0;

  ofTicket = (ticket_id: string) => this.all().filter((message) => message.ticket_id === ticket_id);

  /** `conversation` is what the user sees; undefined if it is not loaded. */
  send(ticket_id: string, message: string, conversation: readonly ConversationEntry[] | undefined) {
    const sent: SentMessage = {
      id: ++this.lastId,
      ticket_id,
      message,
      from: 'customer',
      timestamp: Date.now(),
      state: 'sending',
      endedMs: Infinity,
      earlierTimestamps: conversation && timestampsOf(conversation, message),
    };
    this.all.update((all) => [...all, sent]);
    this.post(sent);
  }

  /** Looks up the current state, because a second tap still passes the old one. */
  sendAgain({ id }: SentMessage) {
    const message = this.all().find((one) => one.id === id);
    if (message?.state !== 'failed') return;
    this.setState(id, 'sending', Infinity);
    this.post(message);
  }

  /**
   * Removes the messages that are in the conversation loaded at `askedMs`. Each entry matches one
   * message, because texts may repeat.
   */
  reconcile(ticket_id: string, conversation: readonly ConversationEntry[], askedMs: number) {
    const entries = [...conversation];
    const arrived = new Set<number>();
    const messages = this.ofTicket(ticket_id);
    messages.sort((a, b) => matchingOrder.indexOf(a.state) - matchingOrder.indexOf(b.state));
    for (const message of messages) {
      const index = entries.findIndex((entry) => isSameMessage(entry, message));
      if (index >= 0) entries.splice(index, 1);
      // An accepted message counts as arrived even if the cloud changed its text.
      const isAccepted = message.state === 'sent' && message.endedMs <= askedMs;
      if (index >= 0 || (isAccepted && conversation.length)) arrived.add(message.id);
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
