/*
 * Shows a ticket, its conversation and the user's own messages that are not in it yet. The ticket
 * is either given or fetched by its id; once it has an `_id`, an effect loads the conversation.
 * Each new conversation goes through `reconcile`, which removes the messages that have arrived, so
 * that they are not shown twice. MQTT events, a new broker connection, a due refresh and lost
 * messages cause further loads. If the ticket turns out to be missing, the modal closes with an
 * alert.
 */
import {
  Component,
  computed,
  effect,
  inject,
  input,
  OnInit,
  untracked,
  viewChild,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { HomeConnection } from '../core/devices/home-connection';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { Err, onNotFound } from '../core/model/http-error';
import { ConversationEntry, Ticket } from '../core/model/support';
import { cloudData } from '../core/pages/cloud-data';
import { onAppEventWhileShown } from '../core/pages/on-app-event';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { askText } from '../ui/prompts/ask-text';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import { ChatBubble } from './chat-bubble';
import { titleText } from './issue-table';
import { SentMessages } from './sent-messages.service';
import { TicketLine } from './ticket-line';

/** Time for new messages to render before scrolling. */
const renderMs = 150;

/** Shows a ticket and its conversation, which is updated live. */
@Component({
  selector: 'page-ticket-details',
  imports: [
    ActionButton,
    ChatBubble,
    IonContent,
    IonFooter,
    IonList,
    ModalHeader,
    DataStatusRow,
    TicketLine,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'TicketDetailsPage.title' | translate" [result]="0" />
    <ion-content>
      @if (shownTicket(); as ticket) {
        <div class="ticket">
          <h2>{{ titleText(ticket.title ?? '') | translate }}</h2>
          @if (ticket.customer_comments) {
            <p class="quiet">
              <bdi>{{ ticket.customer_comments }}</bdi>
            </p>
          }
          <support-ticket-line [ticket]="ticket" />
        </div>
        <h3 class="section-heading">{{ 'TicketDetailsPage.conversation' | translate }}</h3>
        <div role="log">
          @for (entry of entries(); track $index) {
            <support-chat-bubble [entry]="entry" />
          }
          @for (message of ownMessages(); track message.id) {
            <support-chat-bubble [entry]="message" [pending]="message.state !== 'sent'">
              @if (message.state === 'failed') {
                <button type="button" class="link" (click)="messages.sendAgain(message)">
                  {{ 'TicketDetailsPage.sendAgain' | translate }}
                </button>
              }
            </support-chat-bubble>
          }
        </div>
        @if (conversation.status() !== 'loaded') {
          <ion-list><ui-data-status-row [data]="conversation" /></ion-list>
        }
      } @else {
        <ion-list><ui-data-status-row [data]="fetchedTicket" /></ion-list>
      }
    </ion-content>
    @if (shownTicket()) {
      <ion-footer>
        <ui-action-button
          [label]="'TicketDetailsPage.sendNew' | translate"
          (click)="writeMessage()"
        />
      </ion-footer>
    }
  `,
  styles: `
    .ticket {
      margin-top: var(--space-2);
      padding: var(--space-4);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
      overflow-wrap: anywhere;
    }
    h2 {
      margin: 0;
      font: var(--type-page);
    }
    p {
      margin: var(--space-1) 0 var(--space-3);
      white-space: pre-wrap;
    }
    h3 {
      margin-top: var(--space-4);
    }
    button.link {
      display: block;
      margin: 0 -4px -8px;
    }
    ion-footer {
      padding: 0 var(--space-4) env(safe-area-inset-bottom);
      background: var(--body-bg);
    }
    @media (min-width: 651px) {
      ion-footer {
        padding-inline: max(24px, calc((100% - 752px) / 2));
      }
    }
  `,
})
export class TicketDetailsPage implements OnInit {
  /**
   * Shown at once without a request; a ticket fetched by a later reload takes its place.
   */
  readonly ticket = input<Ticket>();
  /** The ticket to load if `ticket` is not given. */
  readonly ticket_id = input<string>();

  protected readonly messages = inject(SentMessages);
  private readonly ds = inject(DataService).background;
  private isGone = false;
  private readonly say = inject(Say);
  private readonly close = modalCloser();
  private readonly ask = askText();
  /**
   * Can be read only once the view exists; reading it earlier throws.
   */
  private readonly content = viewChild.required(IonContent);

  /**
   * Templates reach only members of the class, not imported functions.
   */
  protected readonly titleText = titleText;
  protected readonly fetchedTicket = cloudData<Partial<Ticket>>(
    (ok, err) => {
      // Empty on the first load without a given ticket, when `ticket_id` is used instead. A reload
      // uses the shown ticket's id, because `ticket_id` may not be set.
      const id = this.id();
      this.ds.getOneTicket(id || this.ticket_id()!, ok, this.closeIfGone(err));
    },
    (ticket) => {
      // A successful response without an `_id` also means that there is no such ticket.
      if (!ticket._id) this.closeAsGone();
    },
  );
  /**
   * The fetched ticket wins over the given one. Without an `_id` it counts as no ticket, and the
   * template shows the status of the fetch.
   */
  protected readonly shownTicket = computed(() => {
    const ticket = this.fetchedTicket.value() ?? this.ticket();
    return ticket?._id ? ticket : undefined;
  });
  /**
   * Empty while there is no ticket, which the loads below test for. A reload of the same ticket
   * gives an equal string, so it does not trigger the effect that depends on it.
   */
  private readonly id = computed(() => this.shownTicket()?._id ?? '');

  protected readonly conversation = cloudData<ConversationEntry[]>(
    (ok, err) =>
      this.ds.getTicketConversation(
        this.id(),
        (log) => {
          // The log comes in parts that each hold some entries: parts with 2 and 3 entries give
          // one list of 5, and a part without any adds nothing.
          const entries = log.flatMap(({ conversation_log }) => conversation_log ?? []);
          // Keeps the known entries if the response is empty.
          ok(log.length ? entries : this.entries());
        },
        this.closeIfGone(err),
      ),
    (entries, _origin, askedMs) => {
      // The same array means that the response was empty and the known entries were passed again.
      // Reconciling with them would take old data for new: a lost message would become "failed",
      // and a sent one would vanish without being in the list. This check and the one for
      // scrolling rely on `entries()` still holding the previous list.
      if (entries.length && entries === this.entries()) return;
      // `askedMs` lets it tell messages whose request had ended before this load from those that
      // the conversation may not contain yet.
      this.messages.reconcile(this.id(), entries, askedMs);
      // Only for new messages: the user may be reading older ones.
      if (entries.length > this.entries().length) this.scrollToEnd();
    },
  );
  private readonly noEntries: ConversationEntry[] = [];
  protected readonly entries = computed(() => this.conversation.value() ?? this.noEntries);
  /**
   * Follows the service's signal, so a changed state shows at once. The service holds the
   * messages, so they outlast this modal.
   */
  protected readonly ownMessages = computed(() => this.messages.ofTicket(this.id()));
  /**
   * A number, so that the effect on it runs when the count changes and not at every change of a
   * message. Reconciling turns lost messages into arrived or failed ones, which brings it back to
   * 0 and ends the loading.
   */
  private readonly lostCount = computed(
    () => this.ownMessages().filter(({ state }) => state === 'lost').length,
  );

  constructor() {
    // New messages are announced over MQTT.
    inject(HomeConnection).open();
    const { NEW_COMMENT_ON_TICKET } = inject(DeviceMqttService).getEventConstants();
    onAppEventWhileShown('_mqt', ({ ev, ticket_id }: { ev?: unknown; ticket_id?: unknown }) => {
      // Events about other tickets arrive here too and are ignored.
      const isOurs = ev === NEW_COMMENT_ON_TICKET && ticket_id === this.id();
      if (isOurs) this.reload();
    });
    // Announcements during an outage are not repeated.
    onAppEventWhileShown('broker-connected', () => void (this.id() && this.reload()));
    // The first load, as soon as the id is known. `untracked` keeps the signals read by the load
    // from becoming dependencies, which could make a finished load start the next one.
    effect(() => void (this.id() && untracked(() => this.conversation.load())));
    onRefreshDue(() => void (this.id() && this.reload()));
    // The conversation shows whether lost messages have arrived.
    effect(() => void (this.lostCount() && untracked(() => this.conversation.load())));
  }

  /**
   * Inputs are not set yet in the constructor. With a given ticket there is nothing to fetch, and
   * the effect on the id loads the conversation.
   */
  ngOnInit() {
    if (!this.ticket()) this.fetchedTicket.load();
  }

  protected async writeMessage() {
    const message = await this.ask({
      head: 'TicketDetailsPage.typeMessage',
      placeholder: 'TicketDetailsPage.enterMessage',
      ok: 'TicketDetailsPage.send',
    });
    // Nothing is sent if the prompt gives no text.
    if (!message) return;
    // Passes `value()` and not `entries()`, because undefined has a meaning here: the older
    // messages are unknown, so times are compared later. An empty list would claim that there are
    // none, and an old "Yes" could then pass for the new one.
    this.messages.send(this.id(), message, this.conversation.value());
    // The message is already in `ownMessages` as "sending", below the conversation.
    this.scrollToEnd();
  }

  /** Also reloads the ticket, because its status may have changed. */
  private reload() {
    this.fetchedTicket.load();
    this.conversation.load();
  }

  /**
   * Puts the check for a missing ticket in front of an error handler. The handler still gets the
   * failure, so that the load ends as usual.
   */
  private closeIfGone =
    (err: Err): Err =>
    (failure) => {
      onNotFound(() => this.closeAsGone())(failure);
      err(failure);
    };

  private closeAsGone() {
    // Both the ticket and its conversation may be missing.
    if (this.isGone) return;
    // Set before closing, so that a second failure neither closes again nor shows another alert.
    this.isGone = true;
    // The same result as from the header's close button. The alert does not wait for the modal to
    // close.
    void this.close(0);
    this.say.alert('common.error', 'TicketDetailsPage.notThere');
  }

  private scrollToEnd() {
    // Scrolling at once would stop at the old end, since the new bubble is not rendered yet. The
    // scrolling itself takes 300 ms.
    setTimeout(() => void this.content().scrollToBottom(300), renderMs);
  }
}
