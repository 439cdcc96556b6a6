import { inject, linkedSignal, Service } from '@angular/core';
import { ConversationEntry } from '../core/model/support';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';

/** A message of the user's that the ticket's conversation does not hold yet. */
export interface SentMessage extends ConversationEntry {
  ticket_id: string;
  state: 'sending' | 'sent' | 'failed';
  /** How often the conversation holds this text when it holds the message too. */
  place: number;
  /** When the cloud accepted it, by `performance.now()`. */
  sentMs?: number;
}

const countOf = (entries: readonly ConversationEntry[], text: string) =>
  entries.filter(({ from, message }) => from === 'customer' && message === text).length;

/** Keeps what the user writes to the support desk until it has arrived, also when the ticket is closed. */
@Service()
export class SentMessages {
  private readonly ds = inject(DataService);
  private readonly all = linkedSignal({
    source: inject(SessionService).ended,
    computation: (): readonly SentMessage[] => [],
  });

  of = (ticket_id: string) => this.all().filter((message) => message.ticket_id === ticket_id);

  /** `known` is the conversation that the user sees. */
  send(ticket_id: string, message: string, known: readonly ConversationEntry[]) {
    const place = countOf([...known, ...this.of(ticket_id)], message) + 1;
    const entry = { message, from: 'customer', timestamp: Date.now() } as const;
    const sent: SentMessage = { ...entry, ticket_id, state: 'sending', place };
    this.all.update((all) => [...all, sent]);
    this.post(sent);
  }

  /** A second tap still names the message as it was: that one is under way. */
  sendAgain(message: SentMessage) {
    if (message.state === 'failed' && this.all().includes(message))
      this.post(this.change(message, { state: 'sending' }));
  }

  /** Lets go of what the conversation holds that was asked for at this time. */
  settle(ticket_id: string, conversation: readonly ConversationEntry[], askedMs: number) {
    const hasArrived = ({ message, place, sentMs = Infinity }: SentMessage) =>
      sentMs < askedMs || countOf(conversation, message) >= place;
    this.all.update((all) =>
      all.filter((message) => message.ticket_id !== ticket_id || !hasArrived(message)),
    );
  }

  private post(sent: SentMessage) {
    const { ticket_id, message } = sent;
    this.ds.postCommentInTicketConversation(
      { ticket_id, message },
      () => this.change(sent, { state: 'sent', sentMs: performance.now() }),
      (failure) => {
        console.info('The message was not sent', failure);
        this.change(sent, { state: 'failed' });
      },
    );
  }

  private change(message: SentMessage, change: Partial<SentMessage>): SentMessage {
    const changed = { ...message, ...change };
    this.all.update((all) => all.map((one) => (one === message ? changed : one)));
    return changed;
  }
}
