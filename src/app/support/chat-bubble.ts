/*
 * Draws a single message with its time, and leaves room below for content that the parent projects
 * into the bubble. The sender decides the layout: the support desk gets a logo at the start side,
 * any other sender gets the class own and the end side, and the person icon appears only for
 * 'customer'. Pending messages have an outline in place of a fill; the border is there from the
 * beginning, transparent, so the bubble keeps its size when the state changes.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { personOutline } from 'ionicons/icons';
import { formatMessageTime } from '../core/language/localized-time';
import { ConversationEntry } from '../core/model/support';
import { Logo } from '../ui/logo';

/** One message of a conversation; those of the support desk are at the start side. */
@Component({
  selector: 'support-chat-bubble',
  imports: [IonIcon, Logo],
  host: {
    '[class.own]': "entry().from !== 'wubo'",
    '[class.pending]': 'pending()',
  },
  template: `
    @if (entry().from === 'wubo') {
      <ui-logo />
    }
    <div class="bubble">
      <span dir="auto">{{ entry().message }}</span>
      <time
        ><bdi>{{ formatMessageTime(entry().timestamp) }}</bdi></time
      >
      <ng-content />
    </div>
    @if (entry().from === 'customer') {
      <ion-icon aria-hidden="true" [icon]="personOutline" />
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: flex-end;
      gap: var(--space-2);
      margin-bottom: var(--gap-tiles);
    }
    :host(.own) {
      justify-content: flex-end;
    }
    ui-logo {
      flex: none;
      font-size: 16px;
    }
    ion-icon {
      flex: none;
      padding: 5px;
      border-radius: 50%;
      background: var(--surface-pressed);
      font-size: 14px;
      color: var(--text-quiet);
    }
    .bubble {
      max-width: 272px;
      min-width: 0;
      padding: var(--space-2) 14px;
      border: 2px solid transparent;
      border-radius: var(--radius-tile);
      border-end-start-radius: 4px;
      background: var(--item-bg);
      overflow-wrap: anywhere;
      transition:
        background var(--time-change) var(--ease),
        border-color var(--time-change) var(--ease);
    }
    :host(.own) .bubble {
      border-end-start-radius: var(--radius-tile);
      border-end-end-radius: 4px;
      background: var(--surface-pressed);
    }
    :host(.own.pending) .bubble {
      border-color: var(--surface-pressed);
      background: none;
    }
    span {
      white-space: pre-wrap;
    }
    time {
      display: block;
      font: var(--type-small);
      color: var(--text-quiet);
      text-align: end;
    }
  `,
})
export class ChatBubble {
  /**
   * Required, so a parent that omits it fails to compile. The message takes its writing direction
   * from its own text and keeps its line breaks. The pending style applies only together with own,
   * so it has no effect on messages of the support desk.
   */
  readonly entry = input.required<ConversationEntry>();
  /** Whether the message still has to be sent. */
  readonly pending = input(false);

  /**
   * Templates can reach only members of the class, so the imported icon and the function below are
   * exposed as fields.
   */
  protected readonly personOutline = personOutline;
  protected readonly formatMessageTime = formatMessageTime;
}
